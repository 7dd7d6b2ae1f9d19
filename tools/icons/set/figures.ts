import { badged } from '../parts';
import { Shape, area, disc } from '../shape';

export const head = disc(12, 7, 4);

export const shoulders = area(
  'M3 19.25C3 15.6 6.9 13 12 13S21 15.6 21 19.25A1.75 1.75 0 0 1 19.25 21H4.75A1.75 1.75 0 0 1 3 19.25z',
);

export const person = head.plus(shoulders);
export const personLines = head.hollow().plus(shoulders.hollow());

/** A person with a badge, for somebody who joins or leaves. */
export const badgeFigure = (figure: Shape, sign: (x: number, y: number, size: number) => Shape) =>
  badged(figure, 17, 17, 5, sign(17, 17, 6));

import { Shape } from './shape';

/** One shape of an icon. It paints in the colour of the text around the icon unless it says otherwise. */
export interface Layer {
  readonly shape: Shape;
  readonly opacity?: number;
  /** A fixed colour; `none` leaves the paint to the style sheet. */
  readonly fill?: string;
  readonly className?: string;
}

export interface Artwork {
  /** Width and height in units, where they aren't 24. */
  readonly canvas?: readonly [number, number];
  /** The size on the root, for the two icons that state one. */
  readonly size?: number;
  /** Finished markup for what isn't made of filled shapes. */
  readonly markup?: string;
  readonly layers?: readonly Layer[];
}

/** A text names a drawing of the icon library, in the style that the icon's own name ends in. */
export type Drawing = string | Shape | readonly Layer[] | Artwork;

export type Drawings = Readonly<Record<string, Drawing>>;

/** How strongly the tone under a line drawing shows. */
export const TONE = 0.2;

export const tone = (shape: Shape): Layer => ({ shape, opacity: TONE });

/** A line drawing over a tone. */
export const duotone = (body: Shape, lines: Shape): readonly Layer[] => [tone(body), { shape: lines }];

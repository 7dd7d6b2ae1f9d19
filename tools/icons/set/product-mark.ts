// The product's mark: an H with an eye in its middle. The eye has a dark rim, so that it also shows in a light body.
import { Artwork, Layer } from '../drawing';
import { Shape, box, disc } from '../shape';

const LIGHT = '#F5F5F4';
const DARK = '#22221F';
const TILE = '#A4ED7C';
const ON_TILE = '#2B2B28';

const SIDE = 148;

const MIDDLE = SIDE / 2;

const body = box(0, 0, 36, SIDE, 13).plus(
  box(SIDE - 36, 0, SIDE, SIDE, 13),
  box(18, MIDDLE - 20, SIDE - 18, MIDDLE + 20),
  disc(MIDDLE, MIDDLE, 46),
);
const ball = disc(MIDDLE, MIDDLE, 35);
const rimAndPupil = disc(MIDDLE, MIDDLE, 36)
  .minus(disc(MIDDLE, MIDDLE, 26))
  .plus(disc(MIDDLE, MIDDLE, 13));

export const mark: Artwork = {
  canvas: [SIDE, SIDE],
  layers: [{ shape: body }, { shape: ball, fill: LIGHT }, { shape: rimAndPupil, fill: DARK }],
};

/** The mark on its tile, on the 24-unit canvas. */
export const appIcon: readonly Layer[] = [
  { shape: box(2, 2, 22, 22, 5), fill: TILE },
  ...[
    { shape: body, fill: ON_TILE },
    { shape: ball, fill: LIGHT },
    { shape: rimAndPupil, fill: ON_TILE },
  ].map(({ shape, fill }): Layer => ({ shape: onTile(shape), fill })),
];

function onTile(shape: Shape): Shape {
  const scale = 11 / SIDE;
  return shape.scale(scale, scale, 0, 0).move(6.5, 6.5);
}

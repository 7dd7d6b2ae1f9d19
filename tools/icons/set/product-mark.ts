// The product's mark: an H with an eye in its middle, which lies inside the body and so looks the same everywhere.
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
  disc(MIDDLE, MIDDLE, 42),
);
const ball = disc(MIDDLE, MIDDLE, 28);
const pupil = disc(MIDDLE, MIDDLE, 16);

export const mark: Artwork = {
  canvas: [SIDE, SIDE],
  layers: [{ shape: body }, { shape: ball, fill: LIGHT }, { shape: pupil, fill: DARK }],
};

/** The mark on its tile, on the 24-unit canvas. */
export const appIcon: readonly Layer[] = [
  { shape: box(2, 2, 22, 22, 5), fill: TILE },
  ...[
    { shape: body, fill: ON_TILE },
    { shape: ball, fill: LIGHT },
    { shape: pupil, fill: ON_TILE },
  ].map(({ shape, fill }): Layer => ({ shape: onTile(shape), fill })),
];

function onTile(shape: Shape): Shape {
  const scale = 11 / SIDE;
  return shape.scale(scale, scale, 0, 0).move(6.5, 6.5);
}

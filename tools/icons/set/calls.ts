import { Artwork, Drawings, duotone, tone } from '../drawing';
import { libraryShapes } from '../library';
import { cross, slashed, softPolygon } from '../parts';
import { LINE, Shape, area, box, disc, frame, line } from '../shape';
import { shoulders } from './figures';

const WIDE: Pick<Artwork, 'canvas'> = { canvas: [25, 24] };
const wide = (shape: Shape): Artwork => ({ ...WIDE, layers: [{ shape }] });

const microphone = (width: number, top: number, bottom: number, holder: number, foot: number) => {
  const reach = holder / 2 - LINE / 2;
  const middle = bottom - width / 2;
  return box(12.5 - width / 2, top, 12.5 + width / 2, bottom, width / 2).plus(
    line(`M${12.5 - reach} ${middle - 0.25}A${reach} ${reach} 0 0 0 ${12.5 + reach} ${middle - 0.25}`),
    line(`M12.5 ${middle + reach}V${foot - LINE / 2}`),
  );
};

const lens = softPolygon(0.9, [17, 10.4], [21, 7.4], [21, 16.6], [17, 13.6]).fit(17.25, 7.75, 21, 16.25);
const cameraBody = box(3, 5, 16, 19, 3.5);
const camera = cameraBody.plus(lens);

const room = box(2, 3.5, 17, 20.5, 4);
const roomLens = lens.fit(18.25, 7.25, 22, 16.75);
const guest = disc(9.5, 9.75, 2).plus(shoulders.fit(5.25, 13, 13.75, 20.5).and(box(0, 0, 24, 19.75)));

const screen = box(2, 2.5, 22, 18.5, 3.5);
const upArrow = line('M12 14.25V6.75M8.5 10.25L12 6.75L15.5 10.25', 1.75);

const beam = softPolygon(0.6, [16.2, 1.6], [21.6, 4.8], [18.4, 18], [2.6, 15.2]);
const pool = area(
  'M10.25 13.5C15 13.5 18.5 15.3 18.5 17.75S15 22 10.25 22S2 20.2 2 17.75S5.5 13.5 10.25 13.5z',
);

const speaker = box(2.25, 8, 8, 16, 1.75)
  .plus(softPolygon(0.9, [4.5, 12], [13.7, 2.6], [13.7, 21.4]))
  .and(box(2.25, 4, 13.25, 20));
const sound = (radius: number, half: number) => {
  const [dx, dy] = [radius * Math.cos(half), radius * Math.sin(half)];
  return line(`M${12 + dx} ${12 - dy}A${radius} ${radius} 0 0 1 ${12 + dx} ${12 + dy}`);
};
const [nearSound, farSound] = [sound(4.5, 0.75), sound(8.5, 0.75)];

/** 13 dots on a diagonal lattice; the blur grows with those in the middle. */
function blur(outer: number, inner: number, centre: number): Shape {
  const grid = [4.8, 12, 19.2];
  const dots = grid.flatMap((x) => grid.map((y) => disc(x, y, (x === 12 && y === 12 ? centre : outer) / 2)));
  const between = [8.4, 15.6].flatMap((x) => [8.4, 15.6].map((y) => disc(x, y, inner / 2)));
  return [...dots, ...between].reduce((all, next) => all.plus(next));
}

type Tile = readonly [left: number, top: number, right: number, bottom: number];

/** A small picture of a call layout: the theme strokes the frame, the tiles take the current colour. */
function layoutPreview(canvas: readonly [number, number], tiles: readonly Tile[], width = 0.5): Artwork {
  const rect = (left: number, top: number, right: number, bottom: number, radius: number, paint: string) =>
    `<rect x="${left}" y="${top}" width="${right - left}" height="${bottom - top}" rx="${radius}" ${paint}/>`;
  const edge = width / 2;
  const drawn = tiles.map(
    ([left, top, right, bottom]) =>
      rect(left, top, right, bottom, 2, 'fill="currentcolor" fill-opacity="0.2"') +
      rect(
        left + edge,
        top + edge,
        right - edge,
        bottom - edge,
        2 - edge,
        `stroke="currentcolor" stroke-width="${width}"`,
      ),
  );
  return {
    canvas,
    markup:
      rect(0.5, 0.5, canvas[0] - 0.5, canvas[1] - 0.5, 5.5, 'class="svg-muted-border"') + drawn.join(''),
  };
}

const SMALL = [36, 48] as const;
const BROAD = [48, 36] as const;

const wavingHand = libraryShapes('hand-waving', 'duotone').map((shape) => shape.scale(-1, 1));

/** Calls, their rooms and layouts, and the players of sound and film. */
export const calls: Drawings = {
  Microphone_Fill: wide(microphone(7.5, 2, 15, 14.5, 23)),
  MicrophoneDisabled_Fill: wide(slashed(microphone(6, 3, 14, 12.5, 21), [4, 3.75], [20.5, 20.25])),
  VideoCall_Fill: camera.minus(disc(9.5, 12, 2)),
  VideoCall_Outline: cameraBody.hollow().plus(lens, disc(9.5, 12, 2)),
  VideoCallDisabled_Fill: slashed(camera, [1.75, 3.75], [18.25, 20.25]),
  ShareScreen_Fill: screen.minus(upArrow).plus(box(6, 20, 18, 21.5, 0.75)),
  Headset_Outline: 'headset',
  Phone_Outline: 'phone',
  Spotlight_Fill: beam.plus(pool).minus(pool.shrink(LINE)),
  ChangeView_Outline: frame(3, 4, 21, 20, 3).plus(line('M12 4.75V19.25M3.75 12H20.25')),
  CallRoom_Duotone: duotone(room.shrink(LINE), room.hollow().plus(roomLens, guest)),
  Invitee: {
    canvas: [14, 14],
    layers: [{ shape: softPolygon(1, [7, 1.6], [11.6, 7], [7, 12.4], [2.4, 7]).fit(2.85, 2.2, 11.15, 11.8) }],
  },
  WaivingHand_Duotone: wavingHand.map((shape, index) => (index === 0 ? tone(shape) : { shape })),
  AdjustViewSmall_Auto: layoutPreview(SMALL, [
    [4, 4, 32, 16],
    [4, 18, 32, 30],
    [4, 32, 32, 44],
  ]),
  AdjustViewSmall_Compact: layoutPreview(
    SMALL,
    [
      [4, 4, 32, 33],
      [9, 35, 17, 44],
      [19, 35, 27, 44],
    ],
    0.375,
  ),
  AdjustViewSmall_Spotlight: layoutPreview(SMALL, [
    [4, 4, 32, 44],
    [19, 32, 30, 42],
  ]),
  AdjustViewWide_Auto: layoutPreview(BROAD, [
    [4, 4, 16, 32],
    [18, 4, 30, 32],
    [32, 4, 44, 32],
  ]),
  AdjustViewWide_Compact: layoutPreview(
    BROAD,
    [
      [4, 4, 34, 32],
      [36, 4, 44, 12],
      [36, 14, 44, 22],
    ],
    0.375,
  ),
  AdjustViewWide_Spotlight: layoutPreview(BROAD, [
    [4, 4, 44, 32],
    [28, 18, 42, 30],
  ]),
  Blur_Low: blur(1.8, 2.4, 2.4),
  Blur_Medium: blur(2.4, 2.4, 3.6),
  Blur_High: blur(2.4, 3.6, 3.6),
  Play_Fill: softPolygon(1.75, [6, 1.5], [22.4, 12], [6, 22.5]).fit(6, 3.9, 20, 20.1),
  Pause_Fill: box(5, 4, 11, 20, 2).plus(box(13, 4, 19, 20, 2)),
  VolumeHigh_Fill: wide(speaker.plus(nearSound, farSound)),
  VolumeMedium_Fill: wide(speaker.plus(nearSound)),
  VolumeLow_Fill: wide(speaker.plus(area('M14.75 9A2.5 3 0 0 1 14.75 15z'))),
  VolumeOff_Fill: wide(speaker.plus(cross(19, 12, 7, 1.75))),
};

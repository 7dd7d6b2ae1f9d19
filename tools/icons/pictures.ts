// The pictures that are made from the product's mark: `npm run pictures` draws them anew.
import { Layer } from './drawing';
import { numeral, plusSign } from './parts';
import { ico, png } from './raster';
import { appIcon } from './set/product-mark';
import { box, disc } from './shape';

// On the 16-unit grid of a tray or tab every edge falls between two pixels.
const GRID = 16;
const eyeless = box(1, 1, 5, 15, 1.5).plus(box(11, 1, 15, 15, 1.5), disc(8, 8, 4.5));
const [ball, pupil] = [disc(8, 8, 3), disc(8, 8, 1.5)];
const small = eyeless.minus(ball).plus(pupil);

const MENTION = '#CF1E0F';
const UNREAD = '#0799E3';
const WHITE = '#FFFFFF';

/** The mark in one colour, with a dot at its lower right while something waits. */
function trayIcon(ink: string, waiting?: string): Buffer {
  const layers: Layer[] = waiting
    ? [
        { shape: small.minus(disc(12, 12, 5)), fill: ink },
        { shape: disc(12, 12, 4), fill: waiting },
      ]
    : [{ shape: small, fill: ink }];
  return png(layers, GRID, 2 * GRID);
}

function badge(text?: number | '9+'): Buffer {
  if (text === undefined) {
    return png([{ shape: disc(8, 8, 5), fill: UNREAD }], GRID, 2 * GRID);
  }
  const sign =
    text === '9+'
      ? numeral(9, 5.6, 8, 8, 1.6).plus(plusSign(11.6, 8, 4.6, 1.5))
      : numeral(text, 8, 8, 10, 1.9);
  return png(
    [
      { shape: disc(8, 8, 8), fill: MENTION },
      { shape: sign, fill: WHITE },
    ],
    GRID,
    2 * GRID,
  );
}

/** Development builds have another colour. */
const INKS = {
  prod: { dark: '#FFFFFF', light: '#22221F' },
  dev: { dark: '#FDBB6D', light: '#B84A00' },
} as const;

const tray = Object.entries(INKS).flatMap(([variant, themes]) =>
  Object.entries(themes).flatMap(([theme, ink]): [string, Buffer][] => {
    const folder = `desktop/assets/icons/tray/${variant}/${theme}`;
    return [
      [`${folder}/icon.png`, trayIcon(ink)],
      [`${folder}/icon-missed.png`, trayIcon(ink, UNREAD)],
      [`${folder}/icon-unread.png`, trayIcon(ink, MENTION)],
    ];
  }),
);

const badges = [undefined, 1, 2, 3, 4, 5, 6, 7, 8, 9, '9+' as const].map((text): [string, Buffer] => [
  `desktop/assets/icons/badge/badge${text === undefined ? '' : `-${text}`}.png`,
  badge(text),
]);

/** The tile of the mark, without the margin of its canvas. */
const tile = (pixels: number) => png(appIcon, 20, pixels, 2);

const tabIcon = png(
  [
    { shape: box(0, 0, 16, 16, 4), fill: '#A4ED7C' },
    { shape: box(3, 3, 6, 13, 1).plus(box(10, 3, 13, 13, 1), disc(8, 8, 3)), fill: '#22221F' },
    { shape: disc(8, 8, 2), fill: '#F5F5F4' },
    { shape: disc(8, 8, 1), fill: '#22221F' },
  ],
  GRID,
  GRID,
);

/** Every picture by its path in the project. */
export const pictures: ReadonlyMap<string, Buffer> = new Map([
  ...tray,
  ...badges,
  ['desktop/assets/icons/app.png', tile(512)],
  [
    'client/public/assets/icons/favicon.ico',
    ico([{ pixels: 16, data: tabIcon }, ...[32, 48].map((pixels) => ({ pixels, data: tile(pixels) }))]),
  ],
]);

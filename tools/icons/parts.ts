// What several icons share, so that they agree to the unit.
import { LINE, Shape, area, disc, line, sharpLine } from './shape';

/** The gap between a figure and the badge, slash or letter over it. */
export const GAP = 1.5;

export const bar = (x1: number, y1: number, x2: number, y2: number, width = LINE) =>
  line(`M${x1} ${y1}L${x2} ${y2}`, width);

/** A plus as wide and high as `size`, its round ends included. */
export function plusSign(x: number, y: number, size: number, width = LINE): Shape {
  const reach = (size - width) / 2;
  return line(`M${x - reach} ${y}H${x + reach}M${x} ${y - reach}V${y + reach}`, width);
}

export const minusSign = (x: number, y: number, size: number, width = LINE) =>
  bar(x - (size - width) / 2, y, x + (size - width) / 2, y, width);

export function cross(x: number, y: number, size: number, width = LINE): Shape {
  const reach = (size - width) / 2;
  return bar(x - reach, y - reach, x + reach, y + reach, width).plus(
    bar(x + reach, y - reach, x - reach, y + reach, width),
  );
}

/** A round badge with its sign cut out. The figure behind it is cut back to leave a gap. */
export const badged = (figure: Shape, x: number, y: number, radius: number, sign: Shape) =>
  figure.minus(disc(x, y, radius + GAP)).plus(disc(x, y, radius).minus(sign));

/**
 * A figure crossed by a slash from the upper left to the lower right, with a gap along the slash's upper
 * side.
 */
export function slashed(
  figure: Shape,
  from: readonly [number, number],
  to: readonly [number, number],
): Shape {
  return slashGap(figure, from, to).plus(bar(...from, ...to));
}

/** Cuts out only the gap, for the tone under a slashed line drawing. */
export function slashGap(
  figure: Shape,
  [x1, y1]: readonly [number, number],
  [x2, y2]: readonly [number, number],
): Shape {
  const length = Math.hypot(x2 - x1, y2 - y1);
  const [dx, dy] = [(x2 - x1) / length, (y2 - y1) / length];
  const [ax, ay] = [dy * LINE, -dx * LINE];
  const gap = sharpLine(
    `M${x1 + ax - 2 * dx} ${y1 + ay - 2 * dy}L${x2 + ax + 2 * dx} ${y2 + ay + 2 * dy}`,
    LINE * 1.02,
  );
  return figure.minus(gap);
}

/** The letter of a snoozed state, in its box. */
export function zed(left: number, top: number, right: number, bottom: number, width: number): Shape {
  const slant = width * 1.45;
  return area(
    `M${left} ${top}H${right}V${top + width}L${left + slant} ${bottom - width}H${right}V${bottom}H${left}` +
      `V${bottom - width}L${right - slant} ${top + width}H${left}z`,
  );
}

/** Numerals as lines in a box 4 wide and 6 high. */
const NUMERALS: Readonly<Record<string, string>> = {
  1: 'M.9 1.1L2.5 0V6',
  2: 'M.25 1.75A1.85 1.85 0 1 1 3.55 3L.2 6H3.9',
  3: 'M.4 0H3.6L1.9 2.35A1.85 1.85 0 1 1 .2 5.05',
  4: 'M2.5 0L.1 4.15H4M3 2.2V6',
  5: 'M3.6 0H.85L.5 2.85A1.9 1.9 0 1 1 .3 5.2',
  6: 'M2.75 0L.45 3.05M2 2.2A1.9 1.9 0 1 1 2 6A1.9 1.9 0 1 1 2 2.2z',
  7: 'M.2 0H3.8L1.6 6',
  8: 'M2 0A1.45 1.45 0 1 1 2 2.9A1.45 1.45 0 1 1 2 0zM2 2.75A1.65 1.65 0 1 1 2 6.05A1.65 1.65 0 1 1 2 2.75z',
  9: 'M1.25 6L3.55 2.95M2 0A1.9 1.9 0 1 1 2 3.8A1.9 1.9 0 1 1 2 0z',
};

/** A numeral around a centre, `height` with its line included. */
export function numeral(digit: number | string, x: number, y: number, height: number, width: number): Shape {
  const scale = (height - width) / 6;
  return area(NUMERALS[digit] ?? '')
    .scale(scale, scale, 0, 0)
    .move(x - 2 * scale, y - 3 * scale)
    .stroked(width);
}

/** The silhouette of a polygon with round corners. */
export const softPolygon = (radius: number, ...points: readonly (readonly [number, number])[]) =>
  area(`M${points.map(([x, y]) => `${x} ${y}`).join('L')}z`)
    .shrink(radius)
    .grow(radius);

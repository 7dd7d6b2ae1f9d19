/** Red, green and blue from 0 to 255, and the opacity. */
export interface ParsedColor {
  readonly rgb: string;
  readonly alpha: number;
}

const HEX = /^#([\da-f]{3}|[\da-f]{6})$/i;
const RGB = /^rgba?\((.*)\)$/i;
const PIXELS = /^(-?\d+(?:\.\d+)?)px$/i;
const ALPHA_TOLERANCE = 0.005;

/** Reads the two forms that the style sheet uses. Everything else counts as no colour. */
export function parseColor(value: string): ParsedColor | undefined {
  const text = value.trim();
  const hex = HEX.exec(text)?.[1];
  if (hex) {
    const digits = hex.length === 3 ? [...hex].map((digit) => digit + digit) : (hex.match(/../g) ?? []);
    return { rgb: digits.map((pair) => parseInt(pair, 16)).join(', '), alpha: 1 };
  }
  const parts =
    RGB.exec(text)?.[1]
      ?.split(/[\s,/]+/)
      .filter(Boolean) ?? [];
  const channels = parts.slice(0, 3).map(parseFloat);
  if (channels.length < 3 || channels.some(Number.isNaN)) {
    return undefined;
  }
  const alpha = parseFloat(parts[3] ?? '');
  return { rgb: channels.join(', '), alpha: Number.isNaN(alpha) ? 1 : alpha };
}

/** Reads a length in pixels. */
export function parseLength(value: string): number | undefined {
  const text = value.trim();
  const pixels = PIXELS.exec(text)?.[1];
  return pixels === undefined ? (text === '0' ? 0 : undefined) : Number(pixels);
}

/** Whether two values look the same, however they are written. */
export function valuesEqual(one: string, other: string): boolean {
  const [color, otherColor] = [parseColor(one), parseColor(other)];
  if (color && otherColor) {
    return color.rgb === otherColor.rgb && Math.abs(color.alpha - otherColor.alpha) < ALPHA_TOLERANCE;
  }
  const [length, otherLength] = [parseLength(one), parseLength(other)];
  if (length !== undefined && otherLength !== undefined) {
    return length === otherLength;
  }
  return one.trim().toLowerCase() === other.trim().toLowerCase();
}

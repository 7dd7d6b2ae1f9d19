/** A short loop. `draw` gives the picture at a moment between 0 and 1, after which it begins again. */
export interface Scene {
  readonly title: string;
  /** Further words that find it. */
  readonly tags: string;
  readonly rating?: 'g' | 'pg' | 'pg-13' | 'r';
  /** 240 by default, which is also the height of all loops. */
  readonly width?: number;
  readonly draw: (t: number) => string;
}

export const INK = '#33272f';
export const HEIGHT = 240;

/** Swings between -1 and 1, `times` in each loop. */
export const swing = (t: number, times = 1, phase = 0) => Math.sin(2 * Math.PI * (t * times + phase));
/** Rises from 0 to 1 and falls back. */
export const pulse = (t: number, times = 1, phase = 0) =>
  (1 - Math.cos(2 * Math.PI * (t * times + phase))) / 2;
/** Goes from 0 to 1 while the loop is between the two moments. */
export const between = (t: number, start: number, end: number) =>
  smooth(Math.min(1, Math.max(0, (t - start) / (end - start))));
const smooth = (x: number) => x * x * (3 - 2 * x);

export const ground = (colour: string, width = 240) =>
  `<rect width="${width}" height="240" fill="${colour}"/>`;

/** Moves, turns (in degrees) and scales what it holds, around its own origin. */
export function at(
  x: number,
  y: number,
  content: string,
  { turn = 0, size = 1, wide = size }: { turn?: number; size?: number; wide?: number } = {},
): string {
  return `<g transform="translate(${x.toFixed(2)} ${y.toFixed(2)}) rotate(${turn.toFixed(2)}) scale(${wide.toFixed(3)} ${size.toFixed(3)})">${content}</g>`;
}

export const circle = (x: number, y: number, r: number, fill: string) =>
  `<circle cx="${x}" cy="${y}" r="${r}" fill="${fill}"/>`;
export const oval = (x: number, y: number, rx: number, ry: number, fill: string) =>
  `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="${fill}"/>`;
export const box = (x: number, y: number, width: number, height: number, fill: string, radius = 0) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}" fill="${fill}"/>`;
export const shape = (path: string, fill: string) => `<path d="${path}" fill="${fill}"/>`;
export const line = (path: string, colour = INK, width = 5) =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`;

/** Two eyes around the origin. They can look somewhere, or be closed: in joy, or in sleep. */
export function eyes(gap: number, { r = 7, x = 0, y = 0, closed = '' as '' | 'joy' | 'sleep' } = {}): string {
  return [-gap, gap]
    .map((side) => {
      if (closed) {
        const bend = closed === 'joy' ? -r * 1.5 : r * 1.2;
        return line(`M${side - r} 0q${r} ${bend} ${2 * r} 0`, INK, 4.5);
      }
      return oval(side + x, y, r, r * 1.15, INK) + circle(side + x + r * 0.3, y - r * 0.4, r * 0.34, '#fff');
    })
    .join('');
}

/** Large white eyes whose pupils move. */
export const wideEyes = (gap: number, r: number, x = 0, y = 0) =>
  [-gap, gap].map((side) => circle(side, 0, r, '#fff') + circle(side + x, y, r * 0.5, INK)).join('');

export const cheeks = (gap: number, y: number, colour = '#ff8f8f') =>
  `<g opacity=".65">${oval(-gap, y, 9, 6, colour)}${oval(gap, y, 9, 6, colour)}</g>`;
export const smile = (width: number, y = 0, depth = width * 0.8) =>
  line(`M${-width} ${y}q${width} ${depth} ${2 * width} 0`, INK, 4.5);
/** An open mouth, laughing. */
export const laugh = (width: number, y: number, height = width) =>
  shape(`M${-width} ${y}h${2 * width}a${width} ${height} 0 0 1 ${-2 * width} 0z`, '#7c2338') +
  oval(0, y + height * 0.72, width * 0.55, height * 0.25, '#ff7d8c');

export const heart = (size: number, fill = '#ff4f6d') =>
  at(0, 0, shape('M0 9C-4 4-11 0-11-6c0-7 8-9 11-3 3-6 11-4 11 3 0 6-7 10-11 15z', fill), {
    size: size / 11,
  });
export const star = (r: number, fill = '#ffd23f') =>
  shape(
    `M${Array.from({ length: 10 }, (_, i) => {
      const [angle, length] = [(i * Math.PI) / 5 - Math.PI / 2, i % 2 ? r * 0.48 : r];
      return `${(Math.cos(angle) * length).toFixed(1)} ${(Math.sin(angle) * length).toFixed(1)}`;
    }).join('L')}z`,
    fill,
  );

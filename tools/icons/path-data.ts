import { kit } from './kit';

interface Point {
  x: number;
  y: number;
}

const round = (value: number) => Math.round(value * 100) / 100;

/** Numbers as path data writes them: no leading zero, and a blank only where two would run together. */
function numbers(...values: number[]): string {
  return values
    .map((value) => String(round(value) || 0).replace(/^(-?)0\./, '$1.'))
    .reduce((text, next) => text + (text && !next.startsWith('-') ? ' ' : '') + next, '');
}

/** The radius of a conic, if it is a part of a circle. */
function circleRadius(from: Point, corner: Point, to: Point, weight: number): number | undefined {
  const a = Math.hypot(from.x - corner.x, from.y - corner.y);
  const b = Math.hypot(to.x - corner.x, to.y - corner.y);
  const chord = Math.hypot(to.x - from.x, to.y - from.y) / 2;
  const half = Math.asin(Math.min(1, chord / ((a + b) / 2 || 1)));
  const round = Math.abs(a - b) < 0.01 && Math.abs(Math.sin(half) - weight) < 0.01;
  return round ? a * Math.tan(half) : undefined;
}

/** Writes a path. Conics become arcs if they are round, and curves otherwise. */
export function pathData(commands: Float32Array): string {
  let data = '';
  let at: Point = { x: 0, y: 0 };
  let index = 0;
  const next = () => commands[index++] ?? 0;
  const point = (): Point => ({ x: next(), y: next() });
  const add = (letter: string, ...points: Point[]) => {
    data += letter + numbers(...points.flatMap(({ x, y }) => [x, y]));
    at = points.at(-1) ?? at;
  };

  while (index < commands.length) {
    switch (next()) {
      case kit.MOVE_VERB:
        add('M', point());
        break;
      case kit.LINE_VERB: {
        const to = point();
        const [dx, dy] = [round(to.x) - round(at.x), round(to.y) - round(at.y)];
        if (dx && dy) {
          add('L', to);
        } else if (dx || dy) {
          data += dx ? `H${numbers(to.x)}` : `V${numbers(to.y)}`;
          at = to;
        }
        break;
      }
      case kit.QUAD_VERB:
        add('Q', point(), point());
        break;
      case kit.CUBIC_VERB:
        add('C', point(), point(), point());
        break;
      case kit.CONIC_VERB: {
        const [from, corner, to, weight] = [at, point(), point(), next()];
        const radius = circleRadius(from, corner, to, weight);
        if (radius) {
          const clockwise =
            (corner.x - from.x) * (to.y - corner.y) - (corner.y - from.y) * (to.x - corner.x) > 0;
          data += `A${numbers(radius, radius, 0, 0, clockwise ? 1 : 0, to.x, to.y)}`;
          at = to;
        } else {
          const pull = (4 * weight) / (3 * (1 + weight));
          const towards = ({ x, y }: Point) => ({
            x: x + (corner.x - x) * pull,
            y: y + (corner.y - y) * pull,
          });
          add('C', towards(from), towards(to), to);
        }
        break;
      }
      case kit.CLOSE_VERB:
        data += 'Z';
        break;
    }
  }
  return data;
}

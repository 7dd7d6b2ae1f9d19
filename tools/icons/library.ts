import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';

import { Shape } from './shape';

export type Style = 'regular' | 'fill' | 'duotone' | 'bold' | 'thin' | 'light';

const SCALE = 24 / 256;
const require = createRequire(import.meta.url);

/** A drawing of the icon library on our canvas: its shapes from the bottom up. */
export function libraryShapes(name: string, style: Style): Shape[] {
  const file = style === 'regular' ? name : `${name}-${style}`;
  const markup = readFileSync(require.resolve(`@phosphor-icons/core/assets/${style}/${file}.svg`), 'utf8');
  return [...markup.matchAll(/ d="([^"]+)"/g)].map(([, data = '']) =>
    Shape.of(data).scale(SCALE, SCALE, 0, 0),
  );
}

/** A drawing that is one shape. */
export const libraryShape = (name: string, style: Style = 'regular') =>
  libraryShapes(name, style).reduce((all, next) => all.plus(next));

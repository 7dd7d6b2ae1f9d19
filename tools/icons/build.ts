// Writes the icon set's modules, one for each icon, so that a page loads only those that it shows.
import { mkdirSync, readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';

import { Style, libraryShapes } from './library';
import { icons } from './table';

const FOLDER = new URL('../../client/ui-kit/icons/generated/', import.meta.url);

const STYLES: Record<string, Style> = { Fill: 'fill', Outline: 'regular', Duotone: 'duotone' };

/** A file that stays the same isn't touched, so that nothing is built again for it. */
function write(name: string, text: string): void {
  const file = new URL(name, FOLDER);
  try {
    if (readFileSync(file, 'utf8') === text) {
      return;
    }
  } catch {
    // not there yet
  }
  writeFileSync(file, text);
}

function markup(title: string, source: string): string {
  const [style, drawing] = source.includes(':')
    ? (source.split(':') as [Style, string])
    : [STYLES[title.split('_')[1] ?? ''] ?? 'regular', source];
  const shapes = libraryShapes(drawing, style).map((shape, index, { length }) => {
    const tone = length > 1 && index === 0 ? ' opacity="0.2"' : '';
    return `<path d="${shape.data()}" fill="currentcolor" fill-rule="evenodd" clip-rule="evenodd"${tone}/>`;
  });
  return `<svg title="${title}" xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none">${shapes.join('')}</svg>`;
}

mkdirSync(FOLDER, { recursive: true });
const constants = Object.entries(icons).map(([title, source]) => {
  const constant = title.replaceAll('-', '_');
  write(
    `${constant}.ts`,
    `import type { Icon } from '../icon';\n\nexport const ${constant} = '${markup(title, source)}' as Icon;\n`,
  );
  return constant;
});
write('index.ts', constants.map((name) => `export { ${name} } from './${name}';\n`).join(''));
for (const file of readdirSync(FOLDER)) {
  if (file !== 'index.ts' && !constants.includes(file.replace('.ts', ''))) {
    rmSync(new URL(file, FOLDER));
  }
}

// Writes the icon set's modules, one for each icon, so that a page loads only those that it shows.
import { mkdirSync, readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';

import { iconMarkup } from './markup';
import { icons } from './table';

const FOLDER = new URL('../../client/ui-kit/icons/generated/', import.meta.url);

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

mkdirSync(FOLDER, { recursive: true });
const constants = Object.entries(icons).map(([name, drawing]) => {
  const constant = name.replaceAll('-', '_');
  write(
    `${constant}.ts`,
    `import type { Icon } from '../icon';\n\nexport const ${constant} = '${iconMarkup(name, drawing)}' as Icon;\n`,
  );
  return constant;
});
write('index.ts', constants.map((name) => `export { ${name} } from './${name}';\n`).join(''));
for (const file of readdirSync(FOLDER)) {
  if (file !== 'index.ts' && !constants.includes(file.replace('.ts', ''))) {
    rmSync(new URL(file, FOLDER));
  }
}

// Writes the icon set's modules, one for each icon, so that a page loads only those that it shows.
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';

const SOURCES = new URL('./', import.meta.url);
const TARGET = new URL('../../client/ui-kit/icons/generated/', import.meta.url);

const read = (file: URL) => {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return undefined;
  }
};

/**
 * A hash of everything that the modules are made from: our own drawings, and the versions of the packages.
 */
function fingerprint(): string {
  const hash = createHash('sha1').update(read(new URL('../../package.json', SOURCES)) ?? '');
  const files = readdirSync(SOURCES, { recursive: true, encoding: 'utf8' }).filter((name) =>
    name.endsWith('.ts'),
  );
  files.sort().forEach((name) => hash.update(read(new URL(name, SOURCES)) ?? ''));
  return `// ${hash.digest('hex')}\n`;
}

/** Leaves an unchanged file alone, so that nothing is built again because of it. */
function write(name: string, text: string): void {
  const file = new URL(name, TARGET);
  if (read(file) !== text) {
    writeFileSync(file, text);
  }
}

async function build(origin: string): Promise<void> {
  const [{ icons }, { iconMarkup }] = await Promise.all([import('./table'), import('./markup')]);
  mkdirSync(TARGET, { recursive: true });
  const constants = Object.entries(icons).map(([name, drawing]) => {
    const constant = name.replaceAll('-', '_');
    write(
      `${constant}.ts`,
      `import type { Icon } from '../icon';\n\nexport const ${constant} = '${iconMarkup(name, drawing)}' as Icon;\n`,
    );
    return constant;
  });
  const known = new Set(['index.ts', ...constants.map((constant) => `${constant}.ts`)]);
  readdirSync(TARGET)
    .filter((file) => !known.has(file))
    .forEach((file) => rmSync(new URL(file, TARGET)));
  write('index.ts', origin + constants.map((name) => `export * from './${name}';\n`).join(''));
}

const origin = fingerprint();
if (!read(new URL('index.ts', TARGET))?.startsWith(origin)) {
  await build(origin);
}

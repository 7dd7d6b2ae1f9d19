import { BuildOptions, build } from 'esbuild';
import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

import { desktopId, environment, rendererAppName } from './host/environment';

const fromHere = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The folder that Electron is started with and that installers pack. It contains the host and the client. */
export const APP_FOLDER = fromHere('../dist/desktop');
const HOST_FOLDER = `${APP_FOLDER}/host`;
export const STAND_IN = fromHere('../dist/stand-in/electron.cjs');

const shared = { bundle: true, sourcemap: 'inline', logLevel: 'warning' } satisfies BuildOptions;
const forNode = { ...shared, platform: 'node', format: 'cjs', target: 'node22' } satisfies BuildOptions;

/** Each program is one file: a sandboxed bridge script can't load others. */
export async function buildHost(): Promise<void> {
  mkdirSync(HOST_FOLDER, { recursive: true });
  const manifest = {
    name: 'halvio',
    version: environment.version,
    description: 'Halvio Desktop App',
    desktopName: `${desktopId}.desktop`,
  };
  writeFileSync(`${APP_FOLDER}/package.json`, JSON.stringify(manifest, undefined, 2));
  writeFileSync(`${APP_FOLDER}/index.js`, `require('./host/main.cjs');\n`);
  cpSync(fromHere('assets'), `${HOST_FOLDER}/assets`, { recursive: true });
  await Promise.all([
    build({
      ...forNode,
      entryPoints: [fromHere('main.ts')],
      outfile: `${HOST_FOLDER}/main.cjs`,
      external: ['electron'],
    }),
    build({
      ...shared,
      format: 'cjs',
      platform: 'browser',
      entryPoints: [fromHere('bridge/bridge.ts')],
      outfile: `${HOST_FOLDER}/bridge.cjs`,
      external: ['electron'],
    }),
  ]);
}

/** Copies a built client to where the packaged host looks for it. */
export function placeClient(built: string): void {
  const place = join(APP_FOLDER, rendererAppName);
  rmSync(place, { recursive: true, force: true });
  cpSync(built, place, { recursive: true });
  const page = join(place, 'index.html');
  const content = readFileSync(page, 'utf8')
    // A page from a file can change only what follows the file's name in its address.
    .replace('href="./"', 'href="index.html"')
    // What hides the room in calls is WebAssembly, which the policy of the build doesn't allow by itself.
    .replace("script-src 'strict-dynamic'", "$& 'wasm-unsafe-eval'");
  writeFileSync(page, content);
  writeFileSync(join(place, 'version.txt'), environment.version);
}

export async function buildStandIn(): Promise<void> {
  const program = fromHere('../dist/stand-in/electron');
  mkdirSync(fromHere('../dist/stand-in'), { recursive: true });
  writeFileSync(program, `#!/bin/sh\nexec "${process.execPath}" "${STAND_IN}" "$@"\n`, { mode: 0o755 });
  await Promise.all([
    build({
      ...forNode,
      entryPoints: [fromHere('stand-in/electron.ts')],
      outfile: STAND_IN,
      external: ['playwright-core'],
      define: { 'import.meta.url': 'importMetaUrl' },
      banner: { js: `const importMetaUrl = require('node:url').pathToFileURL(__filename).href;` },
    }),
    build({
      ...shared,
      sourcemap: false,
      format: 'iife',
      globalName: 'standIn',
      entryPoints: [fromHere('stand-in/windows/page.ts')],
      outfile: fromHere('../dist/stand-in/page.js'),
    }),
  ]);
}

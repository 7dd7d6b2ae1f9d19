import { spawn } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';

import { APP_FOLDER, STAND_IN, buildHost, buildStandIn } from './build';

/** Finds Electron's program, which isn't a part of the npm package but is downloaded separately. */
function findElectron(): string | undefined {
  const folder = dirname(createRequire(import.meta.url).resolve('electron/package.json'));
  const pathFile = join(folder, 'path.txt');
  const program = existsSync(pathFile) && join(folder, 'dist', readFileSync(pathFile, 'utf8'));
  return program && existsSync(program) ? program : undefined;
}

const port = process.env['DEV_PORT'] ?? process.env['PORT'] ?? '7400';
const electron = findElectron();
console.log(
  electron
    ? 'Halvio runs in Electron.'
    : 'Halvio runs in Chromium windows that stand in for Electron, which `npx install-electron` downloads.',
);
try {
  await fetch(`http://localhost:${port}/`);
} catch {
  console.error(`Nothing answers on http://localhost:${port}: run \`npm start\` first.`);
  process.exit(1);
}

await buildHost();
if (!electron) {
  await buildStandIn();
}
const [program, ...values] = electron ? [electron, APP_FOLDER] : [process.execPath, STAND_IN, APP_FOLDER];
const host = spawn(program, [...values, ...process.argv.slice(2)], {
  env: { ...process.env, DEV_PORT: port },
  stdio: 'inherit',
});
host.on('exit', (code) => process.exit(code ?? 1));
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(signal, () => host.kill(signal));
}

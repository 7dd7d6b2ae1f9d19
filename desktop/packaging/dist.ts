import { build } from 'electron-builder';
import { execFileSync } from 'node:child_process';
import { rmSync } from 'node:fs';
import { parseArgs } from 'node:util';

import { APP_FOLDER, buildHost, placeClient } from '../build';
import { environment } from '../host/environment';
import { installers } from './installers';

/*
 * `npm run dist` makes the installers of this machine's system, `-- --mac --win --linux` those of others. With
 * `--dir` it makes only the folder that they would install, which needs no signature.
 */
const flag = { type: 'boolean' } as const;
const { mac, win, linux, dir } = parseArgs({
  options: { mac: flag, win: flag, linux: flag, dir: flag },
}).values;

/** With one of these sets in the environment, electron-builder has Apple notarize the app. */
const notaryVariables = [
  ['APPLE_API_KEY', 'APPLE_API_KEY_ID', 'APPLE_API_ISSUER'],
  ['APPLE_ID', 'APPLE_APP_SPECIFIC_PASSWORD', 'APPLE_TEAM_ID'],
  ['APPLE_KEYCHAIN_PROFILE'],
];
const isForMac = mac || (!win && !linux && process.platform === 'darwin');
if (isForMac && !dir && !notaryVariables.some((names) => names.every((name) => process.env[name]))) {
  console.error(
    'macOS opens only apps that Apple has notarized: set APPLE_API_KEY, APPLE_API_KEY_ID and APPLE_API_ISSUER.',
  );
  process.exit(1);
}

const client = 'dist/packaged-client';
// A page from a file doesn't know where its service is, so that is set in the build.
const service = `SERVICE_ORIGIN='${new URL(environment.updateUrl).origin}'`;
execFileSync(
  process.execPath,
  [
    'node_modules/@angular/cli/bin/ng.js',
    'build',
    'client',
    '--configuration=production,packaged',
    `--output-path=${client}`,
    `--define=${service}`,
  ],
  { stdio: 'inherit' },
);
rmSync(APP_FOLDER, { recursive: true, force: true });
await buildHost();
placeClient(`${client}/browser`);

await build({
  config: { ...installers, forceCodeSigning: !dir },
  publish: 'never',
  dir,
  ...(mac && { mac: [] }),
  ...(win && { win: [] }),
  ...(linux && { linux: [] }),
});

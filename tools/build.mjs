// Builds the client with its scripts for other sites. `ng build` gets the options, such as `--define`.
import { spawnSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';

const options = process.argv.slice(2);
const ng = ['node_modules/@angular/cli/bin/ng.js', 'build', 'client', '--stats-json'];
const { status } = spawnSync(process.execPath, [...ng, ...options], { stdio: 'inherit' });
if (status !== 0) {
  process.exit(1);
}
await import('./join-chat.mjs');
await import('./build-embed.mjs');
if (options.length === 0) {
  // `npm start` looks for this: a build with options is made for another place.
  writeFileSync('dist/client/ordinary', '');
}

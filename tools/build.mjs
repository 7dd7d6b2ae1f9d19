// Builds the client with its scripts for other sites. `ng build` gets the options, such as `--define`.
import { spawnSync } from 'node:child_process';

const ng = ['node_modules/@angular/cli/bin/ng.js', 'build', 'client', '--stats-json'];
const { status } = spawnSync(process.execPath, [...ng, ...process.argv.slice(2)], { stdio: 'inherit' });
if (status !== 0) {
  process.exit(1);
}
await import('./join-chat.mjs');
await import('./build-embed.mjs');

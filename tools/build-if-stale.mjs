// Builds the client if one of its sources is newer than the last build, or if that had options of its own.
import { spawnSync } from 'node:child_process';
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';

const SOURCES = [
  'client',
  'common',
  'embed',
  'tools/build.mjs',
  'tools/build-embed.mjs',
  'tools/join-chat.mjs',
  'angular.json',
  'package-lock.json',
  'tsconfig.base.json',
];
const BUILT = 'dist/client/ordinary';

function newest(path) {
  const entry = statSync(path, { throwIfNoEntry: false });
  return entry?.isDirectory()
    ? Math.max(entry.mtimeMs, ...readdirSync(path).map((name) => newest(join(path, name))))
    : (entry?.mtimeMs ?? 0);
}

const builtAt = statSync(BUILT, { throwIfNoEntry: false })?.mtimeMs ?? 0;
if (Math.max(...SOURCES.map(newest)) > builtAt) {
  console.log('Building the client …');
  const build = spawnSync('npm', ['run', 'build', '--silent'], {
    encoding: 'utf8',
    shell: process.platform === 'win32',
  });
  if (build.status !== 0) {
    console.error(build.stdout + build.stderr);
    process.exit(1);
  }
}

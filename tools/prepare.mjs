// Runs before `npm start` and `npm test` on whatever Node the machine has, with nothing installed yet.
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';

import { findChromium } from './find-chromium.mjs';

const root = new URL('..', import.meta.url);

function readJson(path) {
  try {
    return JSON.parse(readFileSync(new URL(path, root), 'utf8'));
  } catch {
    return undefined;
  }
}

/** npm stores a copy of the lock file beside the packages. If both are equal, nothing has to be installed. */
function isInstalled() {
  const wanted = readJson('package-lock.json')?.packages ?? {};
  const installed = readJson('node_modules/.package-lock.json')?.packages;
  return (
    installed !== undefined &&
    Object.entries(wanted).every(
      ([path, entry]) => path === '' || entry.optional || installed[path]?.version === entry.version,
    )
  );
}

function run(command, ...args) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  return (
    spawnSync(command, args, { cwd: root, env, stdio: 'inherit', shell: process.platform === 'win32' })
      .status === 0
  );
}

function ensureBrowsers() {
  const missing = () => ['chromium', 'chromium-headless-shell'].filter((kind) => !findChromium(kind));
  if (missing().length === 0) {
    return;
  }
  console.log('Looking for a Chromium to test with …');
  const isLinuxRoot = process.platform === 'linux' && process.getuid?.() === 0;
  if (run('npx', 'playwright', 'install', ...missing())) {
    // A minimal system lacks libraries that the downloaded browsers need.
    if (isLinuxRoot) {
      run('npx', 'playwright', 'install-deps', 'chromium');
    }
  } else if (isLinuxRoot) {
    run('apt-get', 'update', '-qq');
    run('apt-get', 'install', '-y', '-qq', ...missing());
  }
  // Only the whole browser is required; the small one is just faster.
  if (!findChromium()) {
    console.error('The browser tests need Chromium: install it so that `chromium` is on the PATH.');
    process.exit(1);
  }
}

if (!isInstalled()) {
  console.log('Installing packages …');
  if (!run('npm', 'ci', '--no-audit', '--no-fund', '--loglevel=error')) {
    console.error('The packages could not be installed.');
    process.exit(1);
  }
}
if (!run('npm', 'run', '--silent', 'generate')) {
  process.exit(1);
}
if (process.argv.includes('--browser')) {
  ensureBrowsers();
}

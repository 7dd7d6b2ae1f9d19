// Runs all checks, and prints at the end how many tests have passed.
import { spawn } from 'node:child_process';

/**
 * Both run at the same time, each step by step. The browser tests take longest: only what they need goes before
 * them, and the others mostly one after the other, so that they leave them most of the processors.
 */
const LANES = [
  [['build', 'build:gallery'], ['test:browser']],
  [['types', 'lint'], ['test:client'], ['test:node']],
];

/** The build of the client checks the types of the gallery, too, and `types` those of the client's tests. */
const ENVIRONMENT = {
  'build:gallery': { NG_BUILD_TYPE_CHECK: '0' },
  'test:client': { NG_BUILD_TYPE_CHECK: '0' },
};

const counts = { passed: 0, failed: 0, skipped: 0 };

/** Vitest prints "Tests  1 failed | 12 passed (13)", Playwright a line for each kind. */
function addCounts(output) {
  const lines = output.split('\n').filter((line) => /^\s*(Tests\s|\d+ (passed|failed|skipped)\b)/.test(line));
  for (const [, count, kind] of lines.join('\n').matchAll(/(\d+) (passed|failed|skipped)/g)) {
    counts[kind] += Number(count);
  }
}

function run(script) {
  const startedAt = Date.now();
  return new Promise((resolve) => {
    // Scripts that npm would run before these are skipped: they have been run already, and would change files
    // that both builds read.
    const child = spawn('npm', ['run', '--silent', '--ignore-scripts', script], {
      env: { ...process.env, NO_COLOR: '1', FORCE_COLOR: undefined, CI: '1', ...ENVIRONMENT[script] },
      shell: process.platform === 'win32',
    });
    let output = '';
    child.stdout.on('data', (chunk) => (output += chunk));
    child.stderr.on('data', (chunk) => (output += chunk));
    child.on('close', (code) => {
      addCounts(output);
      const seconds = Math.round((Date.now() - startedAt) / 1000);
      console.log(`${code === 0 ? 'ok    ' : 'FAILED'} ${script} (${seconds} s)`);
      if (code !== 0) {
        console.log(output);
      }
      resolve(code === 0);
    });
  });
}

let allGood = true;
await Promise.all(
  LANES.map(async (steps) => {
    for (const step of steps) {
      const results = await Promise.all(step.map(run));
      allGood &&= results.every(Boolean);
    }
  }),
);
console.log(`${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`);
process.exitCode = allGood ? 0 : 1;

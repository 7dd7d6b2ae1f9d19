import { expect, it } from 'vitest';

import { runProgram } from './run-program';

const run = (script: string, timeLimit = 10_000, signal = new AbortController().signal) =>
  runProgram(process.execPath, ['-e', script], { timeLimit, signal });

/** Starts another program that keeps the output open, as office suites do. */
const ENDLESS = `
  const { spawn } = require('node:child_process');
  spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], { stdio: 'inherit' });
  setInterval(() => {}, 1000);`;

it('returns what a program writes, and gives it nothing of the service’s environment', async () => {
  process.env['SECRET'] = 'secret';
  expect(String(await run('process.stdout.write(String(process.env.SECRET))'))).toBe('undefined');
});

it('ends a program with all that it has started, when its time is over or the service stops', async () => {
  const stop = new AbortController();
  const runs = [run(ENDLESS, 1000), run(ENDLESS, 60_000, stop.signal)];
  setTimeout(() => stop.abort(), 1000);
  const outcomes = await Promise.allSettled(runs);
  expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  await expect(run('', 1000, stop.signal)).rejects.toThrow();
});

it.each(['process.exit(3)', 'process.abort()'])('reports a program that fails by %s', async (script) => {
  await expect(run(script)).rejects.toThrow('ended with');
});

import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

export interface Limits {
  readonly timeLimit: number;
  /** Ends the program before its time. */
  readonly signal?: AbortSignal;
  /** What it reads from its standard input. */
  readonly input?: string;
}

const IS_WINDOWS = process.platform === 'win32';

export const isInstalled = (program: string): boolean =>
  (process.env['PATH'] ?? '').split(delimiter).some((folder) => existsSync(join(folder, program)));

/**
 * Runs a program and returns its output. It runs without a shell and with an empty environment, and it is killed
 * after its time limit, because the files that it reads come from anybody.
 */
export function runProgram(
  program: string,
  args: readonly string[],
  { timeLimit, signal, input = '' }: Limits,
): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    signal?.throwIfAborted();
    const child = spawn(program, args, {
      stdio: ['pipe', 'pipe', 'ignore'],
      env: { PATH: process.env['PATH'] },
      windowsHide: true,
      // Gives the program a process group, so that the processes that it starts can be killed with it.
      detached: !IS_WINDOWS,
    });
    const kill = () => {
      if (IS_WINDOWS || !child.pid) {
        child.kill('SIGKILL');
        return;
      }
      try {
        process.kill(-child.pid, 'SIGKILL');
      } catch {
        // The program has just ended by itself.
      }
    };
    const timer = setTimeout(kill, timeLimit);
    signal?.addEventListener('abort', kill);
    const settle = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', kill);
    };
    // Most programs end without reading it.
    child.stdin.on('error', () => undefined).end(input);
    const output: Buffer[] = [];
    child.stdout.on('data', (data: Buffer) => output.push(data));
    child.once('error', (error) => {
      settle();
      reject(error);
    });
    child.once('close', (code, signalName) => {
      settle();
      if (code === 0) {
        resolve(Buffer.concat(output));
      } else {
        reject(new Error(`${program} ended with ${code ?? signalName}.`));
      }
    });
  });
}

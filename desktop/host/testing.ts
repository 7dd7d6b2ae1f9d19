import type * as Electron from 'electron';
import type { MainLogger } from 'electron-log';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, vi } from 'vitest';

import { CommandLine } from '../stand-in/command-line';
import { createRuntime } from '../stand-in/runtime';
import { withoutBrowser } from '../stand-in/windows/without-browser';
import { createHost } from './create-host';

function quietLog(): MainLogger {
  const write = () => undefined;
  return {
    transports: { file: {}, console: {} },
    hooks: [],
    eventLogger: { startLogging: write },
    debug: write,
    info: write,
    warn: write,
    error: write,
  } as unknown as MainLogger;
}

/**
 * A whole host with a desktop of its own. `hasWorkLeft` says whether the main window's page asks before it
 * closes.
 */
export async function startHost(hasWorkLeft?: () => boolean) {
  const folder = mkdtempSync(join(tmpdir(), 'halvio-host-'));
  writeFileSync(join(folder, 'package.json'), '{"name":"halvio"}');
  const onEnd = vi.fn();
  const commandLine = new CommandLine(['electron', folder, `--user-data-dir=${folder}`]);
  const { desk, electron } = createRuntime(commandLine, onEnd, withoutBrowser(hasWorkLeft));
  createHost(electron as unknown as typeof Electron, quietLog()).app.main();
  await electron.app.start();
  const sender = () => [...desk.windows][0]?.webContents;
  await vi.waitFor(() => expect(sender()?.getURL()).toMatch(/^file:/));
  const event = () => ({ sender: sender(), senderFrame: sender()?.mainFrame });
  const ask = (name: string) => electron.ipcMain.answer(name, event(), []);
  const tell = (name: string, ...values: unknown[]) => electron.ipcMain.emit(name, event(), ...values);
  return { app: electron.app, ask, desk, onEnd, session: electron.session.defaultSession, tell };
}

import type * as Electron from 'electron';
import type { MainLogger } from 'electron-log';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';

import { CommandLine } from '../stand-in/command-line';
import { createRuntime } from '../stand-in/runtime';
import { withoutBrowser } from '../stand-in/windows/without-browser';
import { createHost } from './create-host';

// The real module would look for Electron's program.
vi.mock('electron-updater', () => ({ autoUpdater: undefined }));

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
async function startHost(hasWorkLeft?: () => boolean) {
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
  return { app: electron.app, ask, desk, onEnd, tell };
}

beforeEach(() => {
  // An app that isn't packaged would register itself for links on this machine.
  vi.stubEnv('HALVIO_PACKAGED', '1');
});

it('several hosts in one process know nothing of each other', async () => {
  const [first, second] = await Promise.all([startHost(), startHost()]);
  first.tell('setLogLevel', 'debug');
  first.app.emit('open-url', { preventDefault: vi.fn() }, 'halvio://call/room-1');
  expect([await first.ask('getLogLevel'), await second.ask('getLogLevel')]).toEqual(['debug', 'error']);
  expect(await second.ask('getPendingDeepLinks')).toEqual([]);
  expect(await first.ask('getPendingDeepLinks')).toEqual([
    { channel: 'onDeepLink', payload: 'halvio://call/room-1' },
  ]);

  first.tell('quit');
  await vi.waitFor(() => expect(first.onEnd).toHaveBeenCalledOnce());
  expect([first.desk.windows.size, second.desk.windows.size]).toEqual([0, 1]);
  expect(second.onEnd).not.toHaveBeenCalled();
});

it('goes on when a person waits for a message, and then closes windows as before', async () => {
  let isSending = true;
  vi.spyOn(process, 'platform', 'get').mockReturnValue('darwin');
  const { desk, onEnd, tell } = await startHost(() => isSending);
  tell('restartApp');
  await vi.waitFor(() => expect(desk.questions).toMatchObject([{ buttons: ['Wait', 'Leave Anyway'] }]));

  // On macOS closing a window only hides it, unless the app is ending.
  tell('close');
  await vi.waitFor(() => expect([...desk.windows][0]?.isVisible()).toBe(false));
  expect(desk.windows.size).toBe(1);
  isSending = false;
  tell('quit');
  await vi.waitFor(() => expect(onEnd).toHaveBeenCalledOnce());
});

it.each([
  ['linux', [0, 3, 0], undefined],
  ['darwin', ['dot', 3, 'dot'], undefined],
  // Windows has no badges, so a picture is drawn over the taskbar button.
  ['win32', [0, 0, 0], expect.stringMatching(/badge\.png$/)],
] as const)('on %s mentions are counted outside the window until they are read', async (...row) => {
  const [platform, badges, overlay] = row;
  vi.spyOn(process, 'platform', 'get').mockReturnValue(platform);
  const { desk, tell } = await startHost();
  const shown: unknown[] = [];
  for (const unreadMentions of [0, 3, 0]) {
    tell('setUnreadCounts', { unreadMessages: 5, unreadMentions });
    await new Promise((resolve) => setTimeout(resolve, 110));
    shown.push(desk.badge);
  }
  expect(shown).toEqual(badges);
  const [window] = desk.windows;
  expect((window?.overlay?.image as { source: string } | undefined)?.source).toEqual(overlay);
});

it('keeps the display awake and the page at full speed until its last call has ended', async () => {
  const { ask, desk } = await startHost();
  const state = () => [desk.sleepBlockers.size, [...desk.windows][0]?.webContents.isThrottled];
  await ask('callStart');
  await ask('callStart');
  await ask('callEnd');
  expect(state()).toEqual([1, false]);
  await ask('callEnd');
  expect(state()).toEqual([0, true]);
});

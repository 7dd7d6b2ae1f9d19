import { beforeEach, expect, it, vi } from 'vitest';

import { Notification } from '../stand-in/native/notification';
import { startHost } from './testing';

// The real module would look for Electron's program.
vi.mock('electron-updater', () => ({ autoUpdater: undefined }));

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

it('clears the data of pages once they have closed, and not when a person waits for a message', async () => {
  let isSending = true;
  const { app, desk, onEnd, session, tell } = await startHost(() => isSending);
  vi.spyOn(app, 'relaunch').mockReturnValue();
  vi.spyOn(session, 'clearCache').mockResolvedValue();
  const windowsLeft: number[] = [];
  vi.spyOn(session, 'clearStorageData').mockImplementation(async () => {
    windowsLeft.push(desk.windows.size);
  });
  tell('clearAppData');
  await vi.waitFor(() => expect(desk.questions).toHaveLength(1));
  expect([windowsLeft, desk.windows.size]).toEqual([[], 1]);

  isSending = false;
  tell('clearAppData');
  await vi.waitFor(() => expect(onEnd).toHaveBeenCalledOnce());
  expect(windowsLeft).toEqual([0]);
  expect(app.relaunch).toHaveBeenCalledOnce();
});

it('tells a person whose login is still there after the data could not be cleared', async () => {
  const shown = vi.spyOn(console, 'error').mockReturnValue();
  const { app, onEnd, session, tell } = await startHost();
  vi.spyOn(app, 'relaunch').mockReturnValue();
  vi.spyOn(session, 'clearStorageData').mockRejectedValue(new Error('locked'));
  tell('clearAppData');
  await vi.waitFor(() => expect(onEnd).toHaveBeenCalledOnce());
  expect(shown).toHaveBeenCalledWith(expect.stringMatching(/^The app data could not be cleared/));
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

it('is known in a snap by the file that snapd has installed, also once it has notified', async () => {
  vi.stubEnv('SNAP', '/snap/halvio/1').stubEnv('CHROME_DESKTOP', 'halvio.desktop');
  const names: unknown[] = [];
  const noteName = () => void names.push(process.env['CHROME_DESKTOP']);
  vi.spyOn(Notification.prototype, 'show').mockImplementation(noteName);
  const { tell } = await startHost();
  noteName();
  tell('sendNotification', { id: 'n1', title: 'Ben', message: 'Lunch?' });
  noteName();
  // The library for notifications adds the snap's name.
  expect(names).toEqual(['halvio_halvio.desktop', 'halvio.desktop', 'halvio_halvio.desktop']);
});

it('tells a page on Windows that its full-screen window has come back', async () => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  const { desk } = await startHost();
  for (const window of desk.windows) {
    window.setFullScreen(true);
    const send = vi.spyOn(window.webContents, 'send');
    window.minimize();
    window.restore();
    expect(send.mock.calls).toEqual([
      ['onWindowVisibility', false],
      ['onWindowVisibility', true],
    ]);
  }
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

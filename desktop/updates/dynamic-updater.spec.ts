import { EventEmitter } from 'node:events';
import { beforeEach, expect, it, vi } from 'vitest';

import { DynamicUpdater } from './dynamic-updater';

const silent = { debug: vi.fn(), info: vi.fn(), error: vi.fn(), setAppUpdaterLogger: vi.fn() };

async function updaterWith(...versions: readonly string[]) {
  const client = Object.assign(new EventEmitter(), {
    setFeedURL: vi.fn(),
    netSession: { clearStorageData: vi.fn() },
    checkForUpdates: vi.fn(async () => null),
    checkForUpdatesAndNotify: vi.fn(async () => null),
    quitAndInstall: vi.fn(),
  });
  const send = vi.fn();
  const updater = new DynamicUpdater(
    { app: { isPackaged: true } } as never,
    silent as never,
    { send } as never,
    async () => client as never,
  );
  updater.initUpdateListener();
  await vi.waitFor(() => expect(client.checkForUpdates).toHaveBeenCalled());
  versions.forEach((version) => client.emit('update-downloaded', { version }));
  return { client, send, updater };
}

beforeEach(() => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
});

it('tells of each version once, however often it is downloaded', async () => {
  const { send } = await updaterWith('1.72.0', '1.72.0', '1.73.0');
  expect(send.mock.calls).toEqual([
    ['sendUpdateNotification', '1.72.0'],
    ['sendUpdateNotification', '1.73.0'],
  ]);
});

it('tells a page that comes later too', async () => {
  const webContents = new EventEmitter();
  const { send, updater } = await updaterWith('1.72.0');
  updater.followWindow({ webContents } as never);
  send.mockClear();
  webContents.emit('did-finish-load');
  expect(send).toHaveBeenCalledWith('sendUpdateNotification', '1.72.0');
});

it('gives an update up that cannot be installed, and says so once', async () => {
  const { client, updater } = await updaterWith('1.72.0');
  const onFailed = vi.fn();
  client.emit('error', new Error('no connection'));
  expect(updater.hasPendingUpdate()).toBe(true);
  updater.quitAndInstall(true, onFailed);
  client.emit('error', new Error('no installer'));
  client.emit('error', new Error('no connection'));
  expect(updater.hasPendingUpdate()).toBe(false);
  expect(onFailed).toHaveBeenCalledOnce();
});

import { app } from 'electron';
import { autoUpdater } from 'electron-updater';
import { EventEmitter } from 'node:events';
import { beforeEach, expect, it, vi } from 'vitest';

import { sendToMainPage } from '../bridge/page-events';
import { hostState } from '../host/host-state';
import { DynamicUpdater } from './dynamic-updater';

vi.mock('electron', () => ({ app: { isPackaged: true, quit: vi.fn() } }));
vi.mock('electron-updater', async () => {
  const { EventEmitter } = await import('node:events');
  const updater = {
    setFeedURL: vi.fn(),
    netSession: { clearStorageData: vi.fn() },
    checkForUpdates: vi.fn(async () => null),
    checkForUpdatesAndNotify: vi.fn(async () => null),
    quitAndInstall: vi.fn(),
  };
  return { autoUpdater: Object.assign(new EventEmitter(), updater) };
});
vi.mock('../bridge/page-events', () => ({ sendToMainPage: vi.fn() }));
vi.mock('../host/electron-logger', () => ({
  ElectronLogger: { debug: vi.fn(), info: vi.fn(), error: vi.fn(), setAppUpdaterLogger: vi.fn() },
}));

async function updaterWith(...versions: readonly string[]): Promise<DynamicUpdater> {
  const updater = DynamicUpdater.create();
  await vi.waitFor(() => expect(autoUpdater.checkForUpdates).toHaveBeenCalled());
  versions.forEach((version) => autoUpdater.emit('update-downloaded', { version } as never));
  return updater as DynamicUpdater;
}

beforeEach(() => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  vi.clearAllMocks();
  autoUpdater.removeAllListeners();
  hostState.isQuitting = false;
});

it('tells of each version once, however often it is downloaded', async () => {
  await updaterWith('1.72.0', '1.72.0', '1.73.0');
  expect(vi.mocked(sendToMainPage).mock.calls).toEqual([
    ['sendUpdateNotification', '1.72.0'],
    ['sendUpdateNotification', '1.73.0'],
  ]);
});

it('tells a page that comes later too', async () => {
  const webContents = new EventEmitter();
  const updater = await updaterWith('1.72.0');
  updater.followWindow(Object.assign(new EventEmitter(), { webContents }) as never);
  vi.mocked(sendToMainPage).mockClear();
  webContents.emit('did-finish-load');
  expect(sendToMainPage).toHaveBeenCalledWith('sendUpdateNotification', '1.72.0');
});

it.each([
  ['a quit', false, 1],
  ['a restart', true, 0],
])('an install that fails after %s holds nothing up', async (_, runsAfter, quits) => {
  const updater = await updaterWith('1.72.0');
  updater.quitAndInstall(runsAfter);
  expect(hostState.isQuitting).toBe(true);

  autoUpdater.emit('error', new Error('no installer'));
  await new Promise(setImmediate);
  expect([hostState.isQuitting, updater.hasPendingUpdate()]).toEqual([false, false]);
  expect(app.quit).toHaveBeenCalledTimes(quits);
});

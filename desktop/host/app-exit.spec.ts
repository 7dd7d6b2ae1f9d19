import { EventEmitter } from 'node:events';
import { expect, it, vi } from 'vitest';

import { AppExit } from './app-exit';

const WAIT = 0;
const LEAVE = 1;

function exitWith(answer: number) {
  const app = { isPackaged: true, quit: vi.fn(), relaunch: vi.fn() };
  const updater = { hasPendingUpdate: () => true, quitAndInstall: vi.fn() };
  const dialog = { showMessageBoxSync: () => answer };
  const electron = { app, dialog, BrowserWindow: { fromWebContents: () => null } };
  const logger = { debug: vi.fn(), info: vi.fn() };
  const exit = new AppExit(electron as never, logger as never, {} as never, updater as never);
  const page = new EventEmitter();
  exit.askBeforeLeaving(page as never);
  const event = () => ({ preventDefault: vi.fn() });
  return { app, event, exit, page, updater };
}

it('installs an update once all windows have closed, and starts anew only when that was asked for', () => {
  const { event, exit, page, updater } = exitWith(WAIT);
  exit.quitAndInstall();
  exit.onBeforeQuit();
  expect([exit.isQuitting, updater.quitAndInstall.mock.calls]).toEqual([true, []]);
  page.emit('will-prevent-unload', event());
  expect(exit.isQuitting).toBe(false);

  exit.onBeforeQuit();
  const firstEnd = event();
  expect(exit.onWillQuit(firstEnd as never)).toBe(false);
  expect(firstEnd.preventDefault).toHaveBeenCalledOnce();
  expect(updater.quitAndInstall).toHaveBeenCalledExactlyOnceWith(false, expect.any(Function));
  // The installer is running, so the app may end.
  expect(exit.onWillQuit(event() as never)).toBe(true);
});

it('lets a page go that a person leaves, and starts anew although the install fails', async () => {
  const { app, event, exit, page, updater } = exitWith(LEAVE);
  exit.quitAndInstall();
  exit.onBeforeQuit();
  const leaving = event();
  page.emit('will-prevent-unload', leaving);
  expect(leaving.preventDefault).toHaveBeenCalledOnce();
  exit.onWillQuit(event() as never);

  app.quit.mockClear();
  updater.quitAndInstall.mock.lastCall?.[1]();
  await vi.waitFor(() => expect(app.quit).toHaveBeenCalledOnce());
  updater.hasPendingUpdate = () => false;
  expect(exit.onWillQuit(event() as never)).toBe(true);
  expect(app.relaunch).toHaveBeenCalledOnce();
});

import type { Page } from '@playwright/test';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import { chatNamed } from '../support/conversation-page';
import { expect, portOf, signInTo, test } from '../support/desktop-fixtures';
import { packApp } from '../support/pack-app';
import { enterByCode, enterPassword } from '../support/signed-in';

/** Resizes the window as a person would, by its edges. */
async function resize(page: Page, bounds: object): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  const { windowId } = await devTools.send('Browser.getWindowForTarget');
  await devTools.send('Browser.setWindowBounds', { windowId, bounds });
}

test('keeps the size of the window and centres it on its display', async ({ startApp }) => {
  const first = await startApp();
  await expect.poll(first.desktop).toMatchObject({ windows: [{ isVisible: true }] });
  await resize(first.page, { left: 40, top: 10, width: 1000, height: 700 });
  await expect.poll(first.desktop).toMatchObject({ windows: [{ bounds: { x: 40, width: 1000 } }] });
  await first.quit();

  const second = await startApp();
  await expect
    .poll(async () => (await second.desktop()).windows[0])
    .toMatchObject({ isVisible: true, bounds: { x: 460, y: 190, width: 1000, height: 700 } });
});

test('a link that starts the app finds the window as it was left', async ({ startApp, dataFolder }) => {
  writeFileSync(join(dataFolder, 'halvio-store.json'), '{"isMaximized":true}');
  const app = await startApp('halvio://call/room-1');
  await expect.poll(app.desktop).toMatchObject({ windows: [{ isVisible: true, isMaximized: true }] });
});

test('starts with defaults when its settings are broken', async ({ startApp, dataFolder }) => {
  const file = join(dataFolder, 'halvio-store.json');
  writeFileSync(file, '{"width":90');
  const app = await startApp();
  expect((await app.desktop()).windows[0]?.bounds).toMatchObject({ width: 1280, height: 720 });
  expect(JSON.parse(readFileSync(file, 'utf8'))).toMatchObject({ logLevel: 'error' });
});

test('a second start brings the first window back and hands over its link', async ({ service, app }) => {
  await app.page.evaluate(() => {
    const calls: string[] = [];
    Object.assign(window, { calls });
    window.DesktopBridge.onDeepLink((url) => calls.push(url));
  });
  await app.page.evaluate(() => window.DesktopBridge.getPendingDeepLinks());
  // The navigation is refused, so the page stays and still receives links.
  await app.page.evaluate(() => (location.href = 'ftp://example.com/'));
  await app.order('minimizeWindow', 0);
  await app.startAgain(portOf(service), 'halvio://call/room-1');
  await app.page.waitForFunction(() => 'calls' in window && String(window.calls) === 'halvio://call/room-1');
  expect((await app.desktop()).windows).toMatchObject([{ isMinimized: false, isFocused: true }]);
});

test('opens web links outside, calls in a window of their own and files nowhere', async ({ app }) => {
  const { page } = app;
  await page.evaluate(() => {
    const link = (href: string, target = '') => `<a href="${href}" target="${target}">${href}</a> `;
    document.body.innerHTML =
      link('file:///etc/calls/passwd', '_blank') +
      link('https://example.com/a', '_blank') +
      link('https://example.com/b') +
      link('/calls/1', '_blank');
  });
  for (const name of ['file:///etc/calls/passwd', 'https://example.com/a', 'https://example.com/b']) {
    await page.getByRole('link', { name }).click();
  }
  await expect.poll(app.desktop).toMatchObject({
    openedOutside: ['https://example.com/a', 'https://example.com/b'],
    windows: [{}],
  });

  await page.getByRole('link', { name: '/calls/1' }).click();
  await expect.poll(() => app.pages().length).toBe(2);
  const popup = app.pages().find((other) => other !== page);
  await popup?.waitForFunction(() => 'DesktopBridge' in window);
  expect((await app.desktop()).windows).toHaveLength(2);
  await popup?.close();
  await expect.poll(async () => (await app.desktop()).windows.length).toBe(1);
});

test('a call goes on without the main window, which a second start brings back', async ({
  service,
  startApp,
}) => {
  const app = await startApp();
  const countWindows = async () => (await app.desktop()).windows.length;
  await app.page.evaluate(() => window.open('/calls/1'));
  await expect.poll(countWindows).toBe(2);
  await app.order('closeWindow', 0);
  await expect.poll(countWindows).toBe(1);
  const link = 'halvio://call/room-1';
  await app.startAgain(portOf(service), link);
  await expect.poll(countWindows).toBe(2);
  // Nobody is signed in, so the page in the new window stores the link until somebody is.
  await expect(async () => {
    const stored = app.pages().map((page) => page.evaluate(() => JSON.stringify(sessionStorage)));
    expect((await Promise.all(stored)).join()).toContain('room-1');
  }).toPass();
});

test('the packed app runs from its files, opens no other, and draws documents', async ({
  startApp,
  service,
}) => {
  // Packing the app takes a while.
  test.slow();
  const app = await startApp(undefined, { packedFolder: await packApp(service) });
  const { page } = app;
  const login = page.getByRole('button', { name: 'Log in' });
  await expect(login).toBeVisible();
  expect(page.url()).toMatch(/^file:.*\/halvio-ui\/index\.html#\/login/);
  await page.evaluate(() => {
    window.open('file:///tmp/calls/evil.html#/calls/1');
    location.href = 'file:///etc/passwd';
  });
  await expect(login).toBeVisible();
  const { openedOutside, windows } = await app.desktop();
  expect([openedOutside, windows.length]).toEqual([[], 1]);
  expect(page.url()).toMatch(/^file:.*\/halvio-ui\/index\.html/);

  // The reader of documents has a worker, fonts and decoders, which the app has to find among its files too.
  await signInTo(app, service);
  await page.evaluate((id) => (location.hash = `#/${id}`), chatNamed(service, 'offsite-porto').id);
  await page.getByRole('button', { name: /^house-guide\.pdf .*B$/ }).click();
  await expect(page.getByRole('img', { name: 'Page 1', exact: true }).locator('canvas')).toBeVisible();
});

test('shows outside the window what is unread, until it is read', async ({ app }) => {
  const show = (unreadMessages: number, unreadMentions: number) =>
    app.page.evaluate((counts) => window.DesktopBridge.setUnreadCounts(counts), {
      unreadMessages,
      unreadMentions,
    });
  await show(5, 0);
  await show(5, 3);
  await expect.poll(app.desktop).toMatchObject({ badge: 3 });
  await expect
    .poll(async () => (await app.desktop()).tray, { timeout: 20_000 })
    .toEqual({ toolTip: 'Halvio', image: expect.stringMatching(/prod.light.icon-unread\.png$/) });
  await show(5, 0);
  await expect
    .poll(app.desktop)
    .toMatchObject({ badge: 0, tray: { image: expect.stringMatching(/icon-missed\.png$/) } });
  await show(0, 0);
  await expect
    .poll(app.desktop)
    .toMatchObject({ badge: 0, tray: { image: expect.stringMatching(/icon\.png$/) } });
});

test('copies the image that a person points at', async ({ app }) => {
  await app.page.evaluate(async () => {
    const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"/>';
    const image = Object.assign(new Image(), { src: `data:image/svg+xml,${encodeURIComponent(drawing)}` });
    image.style.cssText = 'position: fixed; top: 0; left: 0; z-index: 9999';
    document.body.append(image);
    await image.decode();
    window.DesktopBridge.copyImageAt(20.4, 20);
  });
  await expect
    .poll(() => app.page.evaluate(() => window.DesktopBridge.readClipboard()))
    .toMatchObject({ imageDataUrl: expect.stringMatching(/^data:image\/png;/) });
});

test('a click on a notification reaches the page once', async ({ app }) => {
  await app.page.evaluate(() => {
    const clicked: string[] = [];
    Object.assign(window, { clicked });
    window.DesktopBridge.notificationClicked((id) => clicked.push(id));
    window.DesktopBridge.sendNotification('n1', 'Ben', 'Lunch?');
    window.DesktopBridge.sendNotification('n2', 'Cleo', 'Ship it');
  });
  await expect.poll(async () => (await app.desktop()).notifications).toHaveLength(2);
  await app.order('clickNotification', 0);
  await app.order('clickNotification', 0);
  await app.order('clickNotification', 1);
  await app.page.waitForFunction(() => 'clicked' in window && String(window.clicked) === 'n1,n2');
});

test('carries keys, power events and calls between the window and the system', async ({ app }) => {
  await app.page.evaluate(() => {
    const heard: string[] = [];
    Object.assign(window, { heard });
    window.DesktopBridge.onMenuAction((action) => heard.push(action));
    window.DesktopBridge.createChannel(() => heard.push('channel'));
    window.DesktopBridge.lockScreen(() => heard.push('locked'));
    addEventListener('keydown', ({ key }) => heard.push(key));
    void window.DesktopBridge.callStart();
  });
  await app.page.keyboard.press('Control+h');
  await app.page.keyboard.press('Control+Shift+N');
  await app.page.keyboard.press('Control+Alt+n');
  await app.order('power', 'lock-screen');
  // Events from the host may arrive after the next key press.
  await expect
    .poll(() => app.page.evaluate(() => 'heard' in window && (window.heard as string[]).toSorted()))
    .toEqual([
      'Alt',
      'Control',
      'Control',
      'Control',
      'Shift',
      'channel',
      'locked',
      'n',
      'open-documentation',
    ]);

  expect((await app.desktop()).sleepBlockers).toEqual(['prevent-display-sleep']);
  await app.page.reload();
  await expect.poll(async () => (await app.desktop()).sleepBlockers).toEqual([]);
});

test('has no keys but its own', async ({ app }) => {
  const { page } = app;
  const windowNow = async () => (await app.desktop()).windows[0];
  // The keys of the runtime's default menu, which must not close or reload the window.
  await page.evaluate(() => Object.assign(window, { isSame: true }));
  await page.keyboard.press('Control+w');
  await page.keyboard.press('F11');
  await expect.poll(windowNow).toMatchObject({ isFullScreen: true });
  await page.keyboard.press('F11');
  await page.keyboard.press('Control++');
  await expect.poll(windowNow).toMatchObject({ isFullScreen: false, zoomLevel: 0.5 });
  await page.keyboard.press('Control+0');
  await expect.poll(windowNow).toMatchObject({ zoomLevel: 0 });
  expect(await page.evaluate(() => 'isSame' in window)).toBe(true);
});

test('asks before a page goes that has something left to send', async ({ startApp }) => {
  const app = await startApp();
  const { page } = app;
  await page.evaluate(() => {
    Object.assign(window, { isSame: true });
    addEventListener('beforeunload', (event) => event.preventDefault());
  });
  const isSame = () => page.evaluate(() => 'isSame' in window);
  const questions = async () => (await app.desktop()).questions.length;
  await page.evaluate(() => window.DesktopBridge.restartApp());
  await expect.poll(questions).toBe(1);
  await app.order('closeWindow', 0);
  await expect.poll(questions).toBe(2);
  expect(await isSame()).toBe(true);

  await app.order('answerQuestion', 'Leave Anyway');
  await page.evaluate(() => window.DesktopBridge.restartApp());
  await expect(async () => expect(await isSame()).toBe(false)).toPass();
  await app.quitByKeys();
});

test('keeps the chosen log level and logs no sign-in', async ({ startApp, dataFolder }) => {
  const first = await startApp();
  await first.page.evaluate(() => window.DesktopBridge.setLogLevel('info'));
  await first.quit();

  const second = await startApp();
  expect(await second.page.evaluate(() => window.DesktopBridge.getLogLevel())).toBe('info');
  await second.page.evaluate(() =>
    window.DesktopBridge.logInfo('Opened', { url: 'http://localhost/login?stytch_token=secret' }),
  );
  const log = join(dataFolder, 'logs', 'main.log');
  await expect(() => expect(readFileSync(log, 'utf8')).toContain('http://localhost/login')).toPass();
  expect(readFileSync(log, 'utf8')).not.toContain('secret');
});

test('signs in through the browser and lets people work', async ({ app, page, service }) => {
  test.slow();
  await app.page.getByRole('button', { name: 'Log in' }).click();
  const address = await app.addressOpenedOutside();

  await page.goto(address);
  await enterByCode(page, service, 'ann@northwind.example');
  await page.getByRole('button', { name: 'Northwind Labs' }).click();
  await enterPassword(page, service.demoAccounts[0]?.password ?? '');
  const link = await page.getByRole('link', { name: 'Open Desktop App' }).getAttribute('href');

  await app.startAgain(portOf(service), link ?? '');
  await expect(app.page.getByRole('button', { name: 'Account settings' })).toBeVisible();
  await expect.poll(async () => (await app.desktop()).badge).toBeGreaterThan(0);

  const composer = app.page.getByRole('textbox', { name: /^Message/ });
  await composer.click();
  await app.page.keyboard.type('Lunch at noon');
  // Changes within half a second are one step of the editor's history: Undo would take the typing back too.
  await app.page.waitForTimeout(600);
  await app.page.getByRole('menuitem', { name: 'Edit' }).click();
  await app.page.getByRole('menuitem', { name: 'Select All' }).click();
  await app.page.getByRole('menuitem', { name: 'Edit' }).click();
  await app.page.getByRole('menuitem', { name: 'Cut' }).click();
  await expect(composer).toHaveText('');
  await app.page.getByRole('menuitem', { name: 'Edit' }).click();
  await app.page.getByRole('menuitem', { name: 'Undo' }).click();
  await expect(composer).toHaveText('Lunch at noon');

  await app.page.keyboard.press('Control+n');
  await expect(app.page.getByRole('dialog')).toBeVisible();
});

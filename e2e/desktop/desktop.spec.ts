import type { Page } from '@playwright/test';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import { chatNamed } from '../support/conversation-page';
import { expect, portOf, signInTo, test } from '../support/desktop-fixtures';
import { packApp } from '../support/pack-app';

// On a busy machine each step takes a while.
test.slow();

/** Resizes the window as a person would, by its edges. */
async function resize(page: Page, bounds: object): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  const { windowId } = await devTools.send('Browser.getWindowForTarget');
  await devTools.send('Browser.setWindowBounds', { windowId, bounds });
}

test('comes back as it was left, also through a link, after it has put broken settings right', async ({
  startApp,
  dataFolder,
}) => {
  const file = join(dataFolder, 'halvio-store.json');
  writeFileSync(file, '{"width":90');
  const first = await startApp();
  await expect
    .poll(first.desktop)
    .toMatchObject({ windows: [{ isVisible: true, bounds: { width: 1280, height: 720 } }] });
  expect(JSON.parse(readFileSync(file, 'utf8'))).toMatchObject({ logLevel: 'error' });
  await resize(first.page, { left: 40, top: 10, width: 1000, height: 700 });
  await expect.poll(first.desktop).toMatchObject({ windows: [{ bounds: { x: 40, width: 1000 } }] });
  await first.page.getByRole('button', { name: 'Maximize' }).click();
  await expect.poll(first.desktop).toMatchObject({ windows: [{ isMaximized: true }] });
  await first.page.evaluate(() => window.DesktopBridge.setLogLevel('info'));
  await first.quit();

  const second = await startApp('halvio://call/room-1');
  await expect.poll(second.desktop).toMatchObject({ windows: [{ isVisible: true, isMaximized: true }] });
  await second.page.getByRole('button', { name: 'Maximize' }).click();
  const centred = { x: 460, y: 190, width: 1000, height: 700 };
  await expect.poll(second.desktop).toMatchObject({ windows: [{ isMaximized: false, bounds: centred }] });
  expect(await second.page.evaluate(() => window.DesktopBridge.getLogLevel())).toBe('info');
  await second.page.evaluate(() =>
    window.DesktopBridge.logInfo('Opened', { url: 'http://localhost/login?stytch_token=secret' }),
  );
  await expect(() =>
    expect(readFileSync(second.logFile, 'utf8')).toContain('http://localhost/login'),
  ).toPass();
  expect(readFileSync(second.logFile, 'utf8')).not.toContain('secret');
});

test('page and system tell each other what happens', async ({ app, service }) => {
  const { page } = app;
  await test.step('shows outside the window what is unread, until it is read', async () => {
    const show = (unreadMessages: number, unreadMentions: number) =>
      page.evaluate((counts) => window.DesktopBridge.setUnreadCounts(counts), {
        unreadMessages,
        unreadMentions,
      });
    await show(5, 0);
    await show(5, 3);
    await expect.poll(app.desktop).toMatchObject({ badge: 3 });
    await expect
      .poll(async () => (await app.desktop()).tray)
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

  await test.step('copies the image that a person points at', async () => {
    await page.evaluate(async () => {
      const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"/>';
      const image = Object.assign(new Image(), { src: `data:image/svg+xml,${encodeURIComponent(drawing)}` });
      image.style.cssText = 'position: fixed; top: 0; left: 0; z-index: 9999';
      document.body.append(image);
      await image.decode();
      window.DesktopBridge.copyImageAt(20.4, 20);
    });
    await expect
      .poll(() => page.evaluate(() => window.DesktopBridge.readClipboard()))
      .toMatchObject({ imageDataUrl: expect.stringMatching(/^data:image\/png;/) });
  });

  await test.step('a click on a notification reaches the page once', async () => {
    await page.evaluate(() => {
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
    await page.waitForFunction(() => 'clicked' in window && String(window.clicked) === 'n1,n2');
  });

  await test.step('a second start brings the first window back and hands over its link', async () => {
    await page.evaluate(() => {
      const calls: string[] = [];
      Object.assign(window, { calls });
      window.DesktopBridge.onDeepLink((url) => calls.push(url));
    });
    await page.evaluate(() => window.DesktopBridge.getPendingDeepLinks());
    // The navigation is refused, so the page stays and still receives links.
    await page.evaluate(() => (location.href = 'ftp://example.com/'));
    await app.order('minimizeWindow', 0);
    await app.startAgain(portOf(service), 'halvio://call/room-1');
    await page.waitForFunction(() => 'calls' in window && String(window.calls) === 'halvio://call/room-1');
    expect((await app.desktop()).windows).toMatchObject([{ isMinimized: false, isFocused: true }]);
  });

  await test.step('carries keys, power events and calls between the window and the system', async () => {
    await page.evaluate(() => {
      const heard: string[] = [];
      Object.assign(window, { heard });
      window.DesktopBridge.onMenuAction((action) => heard.push(action));
      window.DesktopBridge.createChannel(() => heard.push('channel'));
      window.DesktopBridge.lockScreen(() => heard.push('locked'));
      addEventListener('keydown', ({ key }) => heard.push(key));
      void window.DesktopBridge.callStart();
    });
    await page.keyboard.press('Control+h');
    await page.keyboard.press('Control+Shift+N');
    await page.keyboard.press('Control+Alt+n');
    await app.order('power', 'lock-screen');
    // Events from the host may arrive after the next key press.
    await expect
      .poll(() => page.evaluate(() => 'heard' in window && (window.heard as string[]).toSorted()))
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
    await page.reload();
    await expect.poll(async () => (await app.desktop()).sleepBlockers).toEqual([]);
  });

  await test.step('asks before a page goes that has something left to send', async () => {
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
});

test('windows have their own keys, and open what belongs into them', async ({ app, service }) => {
  const { page } = app;
  await test.step('has no keys but its own', async () => {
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

  await test.step('opens web links outside, calls in a window of their own and files nowhere', async () => {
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

  await test.step('a call goes on without the main window, which a second start brings back', async () => {
    const countWindows = async () => (await app.desktop()).windows.length;
    await page.evaluate(() => window.open('/calls/1'));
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
});

test('the packed app runs from its files, opens no other, and draws documents', async ({
  startApp,
  service,
}) => {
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

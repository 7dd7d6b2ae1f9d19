import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import { DesktopApp } from './desktop-app';
import { expect, test as base } from './fixtures';

interface Fixtures {
  dataFolder: string;
  /** Starts the app; again with the same data when called again. */
  startApp: (env?: NodeJS.ProcessEnv) => Promise<DesktopApp>;
}

const test = base.extend<Fixtures>({
  dataFolder: async ({}, use) => use(DesktopApp.newDataFolder()),
  startApp: async ({ service, dataFolder }, use) => {
    const apps: DesktopApp[] = [];
    await use(async (env) => {
      const app = await DesktopApp.start(Number(new URL(service.url).port), dataFolder, env);
      apps.push(app);
      return app;
    });
    await Promise.all(apps.map((app) => app.quit()));
  },
});

test('keeps the size of the window and centres it on its display', async ({ startApp }) => {
  const first = await startApp();
  await first.order('setBounds', 0, { x: 40, y: 10, width: 1000, height: 700 });
  await first.quit();

  const second = await startApp();
  await expect
    .poll(async () => (await second.desktop()).windows[0])
    .toMatchObject({ isVisible: true, bounds: { x: 460, y: 190, width: 1000, height: 700 } });
});

test('starts with defaults when its settings are broken', async ({ startApp, dataFolder }) => {
  const file = join(dataFolder, 'halvio-store.json');
  writeFileSync(file, '{"width":90');
  const app = await startApp();
  expect((await app.desktop()).windows[0]?.bounds).toMatchObject({ width: 1280, height: 720 });
  expect(JSON.parse(readFileSync(file, 'utf8'))).toMatchObject({ logLevel: 'error' });
});

test('opens web links outside, calls in a window of their own and files nowhere', async ({ startApp }) => {
  const app = await startApp();
  const { page } = app;
  const address = page.url();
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
  const { openedOutside, windows } = await app.desktop();
  expect(openedOutside).toEqual(['https://example.com/a', 'https://example.com/b']);
  expect(windows).toHaveLength(1);

  await page.getByRole('link', { name: '/calls/1' }).click();
  await expect.poll(async () => (await app.desktop()).windows.length).toBe(2);
  const popup = app.pages().find((other) => other !== page);
  expect(await popup?.evaluate(() => 'DesktopBridge' in window)).toBe(true);
  expect(page.url()).toBe(address);
});

import { Page } from '@playwright/test';

import { startService } from '../../service/service';
import { test as base } from './fixtures';
import { SeatOptions, Seats } from './seats';

interface Fixtures {
  /** Where the clock stands still. */
  today: Date | undefined;
  /** Shows a page of the gallery. */
  show: (path: string) => Promise<void>;
}

interface WorkerFixtures {
  parts: { readonly url: string; readonly seats: Seats };
}

/** Follows an address inside the gallery, as the browser's "Back" does. */
const go = (page: Page, path: string) =>
  page.evaluate((address) => {
    history.pushState(null, '', address);
    dispatchEvent(new PopStateEvent('popstate'));
  }, path);

async function leavePart(page: Page): Promise<void> {
  await go(page, '/');
  await page.locator('nav + router-outlet:last-child').waitFor({ state: 'attached' });
}

/**
 * Takes the part away, and what it has stored. Where that or something floating stays in memory, the gallery loads
 * anew.
 */
async function clear(page: Page): Promise<void> {
  await leavePart(page);
  await page.mouse.move(0, 0);
  const isClean = await page.evaluate(() => {
    const stored = [localStorage, sessionStorage].flatMap((storage) => Object.keys(storage));
    localStorage.clear();
    sessionStorage.clear();
    return (
      stored.every((key) => key.startsWith('halvio-ui-theme')) && !document.querySelector('.cdk-overlay-pane')
    );
  });
  if (!isClean) {
    await page.reload();
  }
}

/**
 * For parts of the client that need nothing from a service. The gallery stays loaded from test to test, and only
 * the shown part is made anew, which takes a fifth of the time.
 */
export const test = base.extend<Fixtures, WorkerFixtures>({
  today: [undefined, { option: true }],
  parts: [
    async ({ browser, template }, use) => {
      const { url, close } = await startService({
        port: 0,
        data: 'memory',
        copyOf: template,
        site: 'dist/gallery/browser',
      });
      await use({ url, seats: new Seats(browser, clear) });
      await close();
    },
    { scope: 'worker' },
  ],
  page: async ({ parts: { seats }, contextOptions, permissions, timezoneId, today, slowness }, use) => {
    const options: SeatOptions = { ...contextOptions, permissions, timezoneId, today, ...slowness };
    const page = await seats.take(options);
    await use(page);
    await seats.giveBack(page, options);
  },
  show: async ({ page, parts: { url } }, use) => {
    await use(async (path) => {
      if (page.url().startsWith(url)) {
        await leavePart(page);
        await go(page, `/${path}`);
      } else {
        await page.goto(`${url}/${path}`);
      }
    });
  },
});

export { expect } from './fixtures';

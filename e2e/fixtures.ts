import { Page, test as base } from '@playwright/test';

import { RunningService, startService } from '../service/service';
import { signIn } from './signed-in';

interface Fixtures {
  /** A page in a browser of its own where one of the demo people is signed in; it opens at the given path. */
  openAs: (email?: string, path?: string) => Promise<Page>;
}

/** Each worker has a service of its own, in memory and on a free port. */
export const test = base.extend<Fixtures, { service: RunningService; gallery: RunningService }>({
  openAs: async ({ browser, contextOptions, service }, use) => {
    const pages: Page[] = [];
    await use(async (email, path = '/') => {
      const page = await (await browser.newContext(contextOptions)).newPage();
      pages.push(page);
      await signIn(page, service, email);
      await page.goto(service.url + path);
      return page;
    });
    await Promise.all(pages.map((page) => page.context().close()));
  },
  service: [
    async ({}, use) => {
      const service = await startService({ port: 0, data: 'memory' });
      await use(service);
      await service.close();
    },
    { scope: 'worker' },
  ],
  /** The same service with the gallery in the client's place. */
  gallery: [
    async ({}, use) => {
      const gallery = await startService({ port: 0, data: 'memory', site: 'dist/gallery/browser' });
      await use(gallery);
      await gallery.close();
    },
    { scope: 'worker' },
  ],
});

export { expect } from '@playwright/test';

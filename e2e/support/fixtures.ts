import { Page, test as base } from '@playwright/test';

import { RunningService, startService } from '../../service/service';
import { signIn } from './signed-in';

interface Fixtures {
  /** A page in a browser of its own where one of the demo people is signed in; it opens at the given path. */
  openAs: (email?: string, path?: string) => Promise<Page>;
  service: RunningService;
  /** A service that serves the gallery instead of the client. */
  gallery: RunningService;
}

const OWN_SERVICE = { port: 0, data: 'memory' } as const;

/** Each test has a service of its own, in memory and on a free port. */
export const test = base.extend<Fixtures, { template: RunningService }>({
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
  /**
   * The data that all tests of a worker start with. It is created once, and each test gets a copy. Everybody has
   * closed the tour for newcomers, whose card would lie over the page.
   */
  template: [
    async ({}, use) => {
      const template = await startService(OWN_SERVICE);
      template.context.db.run(
        `INSERT INTO dismissed_app_alerts SELECT DISTINCT person_id, 'Onboarding' FROM users WHERE person_id NOT NULL`,
      );
      await use(template);
      await template.close();
    },
    { scope: 'worker' },
  ],
  service: async ({ template }, use) => {
    const service = await startService({ ...OWN_SERVICE, copyOf: template });
    await use(service);
    await service.close();
  },
  gallery: async ({ template }, use) => {
    const gallery = await startService({ ...OWN_SERVICE, copyOf: template, site: 'dist/gallery/browser' });
    await use(gallery);
    await gallery.close();
  },
});

export { expect } from '@playwright/test';

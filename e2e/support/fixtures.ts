import { Page, test as base } from '@playwright/test';

import { RunningService, ServiceOptions, startService } from '../../service/service';
import { SeatOptions, Seats } from './seats';
import { quietPage, signIn } from './signed-in';

const OWN_SERVICE = { port: 0, data: 'memory' } as const;

/** Somebody else can have taken the port since. */
const startAt = (port: number, options: Partial<ServiceOptions>) =>
  startService({ ...OWN_SERVICE, ...options, port }).catch(() =>
    startService({ ...OWN_SERVICE, ...options }),
  );

/** Leaves the client, and empties what it has stored. The page waits where the next person signs in. */
async function clearStorage(page: Page, { service, gallery }: WorkerFixtures['ports']): Promise<void> {
  await page.route('**/*', (route) => route.fulfill({ contentType: 'text/html', body: '' }));
  for (const port of [gallery, service].filter(Boolean)) {
    await page.goto(quietPage(`http://localhost:${port}`));
    await page.evaluate(() => {
      localStorage.clear();
      sessionStorage.clear();
    });
  }
  await page.unrouteAll();
}

export interface TestOptions {
  /** What `npm run test:slow` adds to the options of all pages. */
  slowness: Pick<SeatOptions, 'pageDelay' | 'keyGap'>;
}

interface Fixtures extends TestOptions {
  /** Takes an empty page in a browser of its own for this test. */
  takePage: () => Promise<Page>;
  /** A page in a browser of its own where one of the demo people is signed in; it opens at the given path. */
  openAs: (email?: string, path?: string) => Promise<Page>;
  service: RunningService;
  /** A service that serves the gallery instead of the client. */
  gallery: RunningService;
}

interface WorkerFixtures {
  seats: Seats;
  template: RunningService;
  /** Where the services of the last test were; the next ones take the same ports, if they are still free. */
  ports: { service: number; gallery: number };
}

/** Each test has a service of its own, in memory. */
export const test = base.extend<Fixtures, WorkerFixtures>({
  seats: [
    async ({ browser, ports }, use) => use(new Seats(browser, (page) => clearStorage(page, ports))),
    { scope: 'worker' },
  ],
  ports: [async ({}, use) => use({ service: 0, gallery: 0 }), { scope: 'worker' }],
  slowness: [{}, { option: true }],
  takePage: async ({ seats, contextOptions, permissions, timezoneId, slowness }, use) => {
    const options = { ...contextOptions, permissions, timezoneId, ...slowness };
    const taken: Page[] = [];
    await use(async () => {
      const page = await seats.take(options);
      taken.push(page);
      return page;
    });
    await Promise.all(taken.map((page) => seats.giveBack(page, options)));
  },
  page: async ({ takePage }, use) => use(await takePage()),
  context: async ({ page }, use) => use(page.context()),
  openAs: async ({ takePage, service }, use) => {
    await use(async (email, path = '/') => {
      const page = await takePage();
      await signIn(page, service, email);
      await page.goto(service.url + path);
      return page;
    });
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
  service: async ({ template, ports, seats }, use) => {
    const service = await startAt(ports.service, { copyOf: template });
    ports.service = Number(new URL(service.url).port);
    await use(service);
    await seats.endRoutes();
    await service.close();
  },
  gallery: async ({ template, ports }, use) => {
    const gallery = await startAt(ports.gallery, { copyOf: template, site: 'dist/gallery/browser' });
    ports.gallery = Number(new URL(gallery.url).port);
    await use(gallery);
    await gallery.close();
  },
});

export { expect } from '@playwright/test';

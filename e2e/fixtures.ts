import { test as base } from '@playwright/test';

import { RunningService, startService } from '../service/service';

/** Each worker has a service of its own, in memory and on a free port. */
export const test = base.extend<object, { service: RunningService; gallery: RunningService }>({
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

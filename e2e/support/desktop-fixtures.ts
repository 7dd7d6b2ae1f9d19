import { rmSync } from 'node:fs';

import type { DesktopBridge } from '../../common/desktop/desktop-bridge';
import type { RunningService } from '../../service/service';
import { DesktopApp, StartOptions } from './desktop-app';
import { test as base } from './fixtures';
import { expectLive, storedSession } from './signed-in';

declare global {
  interface Window {
    readonly DesktopBridge: DesktopBridge;
  }
}

interface Fixtures {
  desktopBrowser: StartOptions['browser'];
  /** The app after its first start. */
  app: DesktopApp;
  /** The app with one of the demo people signed in. */
  appOf: (email?: string) => Promise<DesktopApp>;
  dataFolder: string;
  /** Starts the app with special options. Later calls find the same data. All apps end with the test. */
  startApp: (link?: string, options?: StartOptions & { beside?: RunningService }) => Promise<DesktopApp>;
}

export const portOf = ({ url }: RunningService) => Number(new URL(url).port);

export async function signInTo({ page }: DesktopApp, service: RunningService, email?: string) {
  await page.evaluate(
    (values) => {
      localStorage.clear();
      sessionStorage.clear();
      for (const [key, value] of Object.entries(values)) {
        localStorage.setItem(`halvio-ui-${key}`, value ?? '');
      }
      location.hash = '#/';
    },
    await storedSession(service, email),
  );
  await page.reload();
  await expectLive(page);
}

/** The desktop app beside the service. */
export const test = base.extend<Fixtures>({
  desktopBrowser: [undefined, { option: true }],
  app: async ({ startApp }, use) => use(await startApp()),
  appOf: async ({ app, service }, use) =>
    use(async (email) => {
      await signInTo(app, service, email);
      return app;
    }),
  dataFolder: async ({}, use) => {
    const folder = DesktopApp.newDataFolder();
    await use(folder);
    rmSync(folder, { recursive: true, maxRetries: 5 });
  },
  startApp: async ({ desktopBrowser, service, dataFolder }, use) => {
    const apps: DesktopApp[] = [];
    await use(async (link, { beside = service, ...options } = {}) => {
      const app = await DesktopApp.start(portOf(beside), dataFolder, {
        browser: desktopBrowser,
        ...options,
        link,
      });
      apps.push(app);
      return app;
    });
    await Promise.all(apps.map((app) => app.end()));
  },
});

export { expect } from './fixtures';

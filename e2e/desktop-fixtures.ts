import type { DesktopBridge } from '../common/desktop/desktop-bridge';
import type { RunningService } from '../service/service';
import { DesktopApp } from './desktop-app';
import { test as base } from './fixtures';
import { expectLive, storedSession } from './signed-in';

declare global {
  interface Window {
    readonly DesktopBridge: DesktopBridge;
  }
}

interface Fixtures {
  /** The app with a fresh page. */
  app: DesktopApp;
  /** The app where one of the demo people is signed in. */
  appOf: (email?: string) => Promise<DesktopApp>;
  dataFolder: string;
  /** For what ends with the app: it starts with the same data when called again. */
  startApp: (link?: string) => Promise<DesktopApp>;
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
export const test = base.extend<Fixtures, { runningApp: DesktopApp }>({
  runningApp: [
    async ({ service }, use) => {
      const app = await DesktopApp.start(portOf(service), DesktopApp.newDataFolder());
      await use(app);
      await app.quit();
    },
    { scope: 'worker' },
  ],
  app: async ({ runningApp }, use) => {
    await runningApp.page.reload();
    await use(runningApp);
  },
  appOf: async ({ runningApp, service }, use) =>
    use(async (email) => {
      await signInTo(runningApp, service, email);
      return runningApp;
    }),
  dataFolder: async ({}, use) => use(DesktopApp.newDataFolder()),
  startApp: async ({ service, dataFolder }, use) => {
    const apps: DesktopApp[] = [];
    await use(async (link) => {
      const app = await DesktopApp.start(portOf(service), dataFolder, { link });
      apps.push(app);
      return app;
    });
    await Promise.all(apps.map((app) => app.quit()));
  },
});

export { expect } from './fixtures';

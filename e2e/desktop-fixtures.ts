import type { DesktopBridge } from '../common/desktop/desktop-bridge';
import type { RunningService } from '../service/service';
import { DesktopApp } from './desktop-app';
import { test as base } from './fixtures';

declare global {
  interface Window {
    readonly DesktopBridge: DesktopBridge;
  }
}

interface Fixtures {
  /** The app with a fresh page. */
  app: DesktopApp;
  dataFolder: string;
  /** For what ends with the app: it starts with the same data when called again. */
  startApp: () => Promise<DesktopApp>;
}

export const portOf = ({ url }: RunningService) => Number(new URL(url).port);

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
  dataFolder: async ({}, use) => use(DesktopApp.newDataFolder()),
  startApp: async ({ service, dataFolder }, use) => {
    const apps: DesktopApp[] = [];
    await use(async () => {
      const app = await DesktopApp.start(portOf(service), dataFolder);
      apps.push(app);
      return app;
    });
    await Promise.all(apps.map((app) => app.quit()));
  },
});

export { expect } from './fixtures';

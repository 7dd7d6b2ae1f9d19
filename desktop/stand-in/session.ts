import type { Chromium } from './chromium';

type PermissionHandler = (...values: never[]) => unknown;

/** The profile that all windows share. Chromium grants nothing that a test doesn't ask it to. */
export class Session {
  readonly dictionary: string[] = [];
  permissionCheck: PermissionHandler | null = null;

  constructor(private readonly chromium: Chromium) {}

  /** The stand-in has no prompts that a handler could answer. */
  setPermissionRequestHandler = () => undefined;

  setPermissionCheckHandler(handler: PermissionHandler | null): void {
    this.permissionCheck = handler;
  }

  addWordToSpellCheckerDictionary(word: string): boolean {
    this.dictionary.push(word);
    return true;
  }

  async clearStorageData(): Promise<void> {
    const { context } = this.chromium;
    await context.clearCookies();
    for (const page of context.pages()) {
      const devTools = await context.newCDPSession(page);
      const origin = await page.evaluate(() => location.origin);
      if (origin !== 'null') {
        await devTools.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' });
      }
      await page.evaluate(() => {
        localStorage.clear();
        sessionStorage.clear();
      });
      await devTools.detach();
    }
  }

  async clearCache(): Promise<void> {
    const { context } = this.chromium;
    const [page] = context.pages();
    if (page) {
      await (await context.newCDPSession(page)).send('Network.clearBrowserCache');
    }
  }

  getPreloads = () => [];
  setPreloads = () => undefined;
}

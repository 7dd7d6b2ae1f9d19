import type { BrowserContext } from 'playwright-core';

type PermissionHandler = (...values: never[]) => unknown;

/** The profile that all windows share. Chromium grants nothing that a test doesn't ask it to. */
class Session {
  context: BrowserContext | undefined;
  readonly dictionary: string[] = [];
  permissionCheck: PermissionHandler | null = null;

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
    await this.context?.clearCookies();
    for (const page of this.context?.pages() ?? []) {
      const devTools = await page.context().newCDPSession(page);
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
    const [page] = this.context?.pages() ?? [];
    await (await page?.context().newCDPSession(page))?.send('Network.clearBrowserCache');
  }

  getPreloads = () => [];
  setPreloads = () => undefined;
}

export const defaultSession = new Session();
export const session = { defaultSession, fromPartition: () => new Session() };

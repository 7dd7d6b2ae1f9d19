import { MediaRequests } from '../media/media-requests';
import type { Chromium } from './chromium';

type PermissionCheck = (page: object, permission: string, origin: string, details: object) => boolean;

/** The profile that all windows share. */
export class Session {
  readonly dictionary: string[] = [];
  readonly media = new MediaRequests();
  /** Does nothing: while the browser lets answers be changed, its pages can't read the clipboard. */
  readonly webRequest = { onHeadersReceived: () => undefined };
  private permissionCheck: PermissionCheck | null = null;

  constructor(private readonly chromium: Chromium) {}

  setPermissionRequestHandler = (handler: MediaRequests['permissionRequest']) =>
    (this.media.permissionRequest = handler);
  setDisplayMediaRequestHandler = (handler: MediaRequests['captureRequest']) =>
    (this.media.captureRequest = handler);

  setPermissionCheckHandler(handler: PermissionCheck | null): void {
    this.permissionCheck = handler;
  }

  allows(page: object, permission: string, requestingUrl: string): boolean {
    const { origin } = new URL(requestingUrl);
    return this.permissionCheck?.(page, permission, origin, { requestingUrl, isMainFrame: true }) ?? true;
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

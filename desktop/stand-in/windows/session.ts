import type { CDPSession } from 'playwright-core';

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
    await this.chromium.context.setStorageState({ cookies: [], origins: [] });
    // Playwright clears the data of web sites only, and a packed client is a page from a file.
    await this.command('Storage.clearDataForOrigin', { origin: 'file:///', storageTypes: 'all' });
  }

  clearCache = (): Promise<void> => this.command('Network.clearBrowserCache');

  getPreloads = () => [];
  setPreloads = () => undefined;

  /** Takes a page of its own, because all windows may have closed. */
  private async command(...command: Parameters<CDPSession['send']>): Promise<void> {
    const { context } = this.chromium;
    const page = await context.newPage();
    await (await context.newCDPSession(page)).send(...command);
    await page.close();
  }
}

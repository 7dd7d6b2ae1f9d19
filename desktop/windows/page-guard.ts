import type {
  BrowserWindowConstructorOptions,
  Event,
  WebContents,
  WebContentsWillNavigateEventParams,
} from 'electron';

import type { ElectronLogger } from '../host/electron-logger';
import type { ClientPage } from './client-page';
import type { ExternalLinks } from './external-links';
import { frameOptions, pagePreferences } from './window-options';
import type { WindowUtils } from './window-utils';
import { forwardWindowVisibility } from './window-visibility';

/**
 * Keeps pages from leaving the client and from opening windows, except for calls. Other links open outside
 * the app.
 */
export class PageGuard {
  constructor(
    private readonly logger: ElectronLogger,
    private readonly client: ClientPage,
    private readonly links: ExternalLinks,
    private readonly placements: WindowUtils,
  ) {}

  guardPage(page: WebContents): void {
    page.setWindowOpenHandler(({ url }) => {
      this.logger.debug('Attempting to open URL:', url);
      if (this.client.isCallAt(url)) {
        return { action: 'allow', outlivesOpener: true, overrideBrowserWindowOptions: this.popupOptions() };
      }
      this.links.openExternal(url);
      return { action: 'deny' };
    });
    page.on('did-create-window', (popup) => {
      this.placements.savePlacement('popup', popup);
      this.placements.followPlacement('popup', popup);
      forwardWindowVisibility(popup);
    });
    const stay = (event: Event<WebContentsWillNavigateEventParams>) => {
      if (event.isMainFrame && !this.client.isAt(event.url)) {
        event.preventDefault();
        this.links.openExternal(event.url);
      }
    };
    page.on('will-navigate', stay);
    page.on('will-redirect', stay);
  }

  private popupOptions(): BrowserWindowConstructorOptions {
    const { x, y, width, height, isFullScreen } = this.placements.ensureOnScreen('popup');
    return {
      ...frameOptions,
      x,
      y,
      width,
      height,
      // An explicit `false` would remove the button for full screen on macOS.
      ...(isFullScreen && { fullscreen: true }),
      // A call has to continue at full speed behind other windows.
      webPreferences: { ...pagePreferences, backgroundThrottling: false },
    };
  }
}

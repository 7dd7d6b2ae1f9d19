import type { WebContents } from 'electron';

import type { QueuedDeepLink } from '@common/desktop/desktop-bridge';
import { parseDeepLink } from '@common/desktop/deep-links';

import type { ElectronLogger } from '../host/electron-logger';
import { environment } from '../host/environment';
import type { MainWindow } from '../windows/main-window';

/** Keeps links that open the app until the main window's page can take them. */
export class DeepLinkQueue {
  private pendingDeepLinks: QueuedDeepLink[] = [];
  /** The page that has fetched the queue. Only this one gets later links as events. */
  private listeningPage: WebContents | undefined;

  constructor(
    private readonly logger: ElectronLogger,
    private readonly mainWindow: MainWindow,
  ) {}

  /** Handles every link that opens the app, however the system delivers it. */
  handleDeepLinkUrl(url: string): void {
    const link = parseDeepLink(url, environment.appProtocol);
    if (!link) {
      this.logger.warn('Ignoring unrecognised deep link');
    } else if (link.kind === 'Authenticate') {
      this.logger.info('Sending auth token to main window');
      this.dispatchToRenderer({ channel: 'authenticate', payload: link.query });
    } else {
      this.logger.info('Dispatching deep link to main window', link.kind);
      this.dispatchToRenderer({ channel: 'onDeepLink', payload: url });
      this.mainWindow.show();
    }
  }

  /** Gives the waiting links to the main window's page, and `null` to any other. */
  drainPendingDeepLinks(page: WebContents): readonly QueuedDeepLink[] | null {
    if (page !== this.mainWindow.page) {
      return null;
    }
    this.listeningPage = page;
    const links = this.pendingDeepLinks;
    this.pendingDeepLinks = [];
    return links;
  }

  /**
   * A new document hasn't fetched the queue yet, so links wait again. Only `did-navigate` tells of one:
   * routing inside the page keeps the document, and so does a navigation that is refused.
   */
  followDocuments(page: WebContents): void {
    page.on('did-navigate', () => {
      if (this.listeningPage === page) {
        this.listeningPage = undefined;
      }
    });
  }

  private dispatchToRenderer(link: QueuedDeepLink): void {
    if (this.listeningPage && this.listeningPage === this.mainWindow.page) {
      this.mainWindow.send(link.channel, link.payload);
    } else {
      this.logger.debug(`Renderer not ready, queueing ${link.channel} deep link`);
      this.pendingDeepLinks.push(link);
    }
  }
}

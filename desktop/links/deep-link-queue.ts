import type { WebContents } from 'electron';

import type { QueuedDeepLink } from '@common/desktop/desktop-bridge';
import { parseDeepLink } from '@common/desktop/deep-links';

import { sendToPage } from '../bridge/page-events';
import { ElectronLogger } from '../host/electron-logger';
import { environment } from '../host/environment';
import { hostState } from '../host/host-state';
import { showMainWindow } from '../windows/show-main-window';

let pendingDeepLinks: QueuedDeepLink[] = [];
/** The page that has pulled the queue: only that one listens for what comes later. */
let listeningPage: WebContents | undefined;

/** The one entry for every link that opens the app, however the system delivers it. */
export function handleDeepLinkUrl(url: string): void {
  const link = parseDeepLink(url, environment.appProtocol);
  if (!link) {
    ElectronLogger.warn('Ignoring unrecognised deep link');
  } else if (link.kind === 'Authenticate') {
    ElectronLogger.info('Sending auth token to main window');
    dispatchToRenderer({ channel: 'authenticate', payload: link.query });
  } else {
    ElectronLogger.info('Dispatching deep link to main window', link.kind);
    dispatchToRenderer({ channel: 'onDeepLink', payload: url });
    showMainWindow();
  }
}

/** Hands the waiting links to the main window's page; to no other. */
export function drainPendingDeepLinks(page: WebContents): readonly QueuedDeepLink[] | null {
  if (page !== hostState.mainWindow?.webContents) {
    return null;
  }
  listeningPage = page;
  const links = pendingDeepLinks;
  pendingDeepLinks = [];
  return links;
}

/**
 * A new document has nobody listening yet. Routing inside the page changes nothing, nor does a navigation that
 * starts and is refused: the page stays and wouldn't pull again.
 */
export function followDocuments(page: WebContents): void {
  page.on('did-navigate', () => {
    if (listeningPage === page) {
      listeningPage = undefined;
    }
  });
}

function dispatchToRenderer(link: QueuedDeepLink): void {
  const window = hostState.mainWindow;
  if (window && !window.isDestroyed() && window.webContents === listeningPage) {
    sendToPage(window.webContents, link.channel, link.payload);
  } else {
    ElectronLogger.debug(`Renderer not ready, queueing ${link.channel} deep link`);
    pendingDeepLinks.push(link);
  }
}

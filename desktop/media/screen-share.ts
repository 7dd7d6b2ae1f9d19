import type { DesktopCapturerSource, Streams, WebContents, WebFrameMain } from 'electron';

import type { ScreenShareSource } from '@common/desktop/desktop-bridge';

import type { ElectronLogger } from '../host/electron-logger';
import type { Runtime } from '../host/runtime';
import type { ClientPage } from '../windows/client-page';
import type { MainWindow } from '../windows/main-window';

type Answer = (streams: Streams | null) => void;

interface PendingRequest {
  readonly callback: Answer;
  /** The screens and windows to choose from; empty until the page has the list. */
  sources: readonly DesktopCapturerSource[];
}

/** Lets the person choose which screen or window the client may capture. Each request gets exactly one answer. */
export class ScreenShare {
  private pendingScreenShareRequest: PendingRequest | undefined;

  constructor(
    private readonly electron: Runtime<'desktopCapturer'>,
    private readonly logger: ElectronLogger,
    private readonly mainWindow: MainWindow,
    private readonly client: ClientPage,
  ) {}

  /** The main window's page shows the sources. Once it has gone, nobody can choose any more. */
  followPage(page: WebContents): void {
    const refuse = () => this.settleScreenShareRequest(null);
    page.on('did-navigate', refuse);
    page.on('render-process-gone', refuse);
    page.on('destroyed', refuse);
  }

  async getScreenShareSources(frame: WebFrameMain | null, callback: Answer): Promise<void> {
    if (!this.mainWindow.page || !this.client.owns(frame)) {
      this.logger.warn('Refused to share a screen: only the client can, and only with its main window open');
      callback(null);
      return;
    }
    // The engine waits for an answer without limit, so a newer request ends the older one.
    this.settleScreenShareRequest(null);
    const request: PendingRequest = { callback, sources: [] };
    this.pendingScreenShareRequest = request;

    const sources = await this.listSources();
    const [first] = sources;
    if (this.pendingScreenShareRequest !== request) {
      return;
    }
    if (!first) {
      this.logger.warn('No screen share sources (picker cancelled?)');
      this.settleScreenShareRequest(null);
    } else if (isPortalPickedSource(sources)) {
      this.logger.info('Sharing portal-selected source:', first.id);
      this.settleScreenShareRequest({ video: first });
    } else {
      request.sources = sources;
      this.mainWindow.send('screenShareSources', sources.map(toScreenShareSource));
      this.logger.info(
        'Retrieved screen share sources:',
        sources.length,
        sources.map(({ id }) => id),
      );
    }
  }

  /** Without an id the person has cancelled. */
  selectSource(sourceId?: string): void {
    const sources = this.pendingScreenShareRequest?.sources;
    if (!sources?.length) {
      return;
    }
    const source = sources.find(({ id }) => id === sourceId);
    if (!source && sourceId) {
      this.logger.warn('Screen share source not found:', sourceId);
    }
    this.settleScreenShareRequest(source ? { video: source } : null);
  }

  private settleScreenShareRequest(streams: Streams | null): void {
    const request = this.pendingScreenShareRequest;
    this.pendingScreenShareRequest = undefined;
    request?.callback(streams);
  }

  private async listSources(): Promise<readonly DesktopCapturerSource[]> {
    try {
      return await this.electron.desktopCapturer.getSources({
        types: ['screen', 'window'],
        thumbnailSize: { width: 320, height: 180 },
        fetchWindowIcons: true,
      });
    } catch (error) {
      this.logger.warn('Failed to get screen share sources:', error);
      return [];
    }
  }
}

/**
 * Under Wayland listing the sources opens the picker of the desktop itself, and gives only what was picked there.
 */
function isPortalPickedSource(sources: readonly DesktopCapturerSource[]): boolean {
  return (
    process.platform === 'linux' && process.env['XDG_SESSION_TYPE'] === 'wayland' && sources.length === 1
  );
}

function toScreenShareSource({ id, name, thumbnail, appIcon }: DesktopCapturerSource): ScreenShareSource {
  // Screens come without an icon, whatever the type says.
  const icon = appIcon as typeof appIcon | null;
  return {
    id,
    name,
    type: id.startsWith('screen:') ? 'Screen' : 'Window',
    thumbnailDataUrl: thumbnail.toDataURL(),
    ...(icon && !icon.isEmpty() && { appIconDataUrl: icon.toDataURL() }),
  };
}

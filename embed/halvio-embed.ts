import { EmbedMessageType, FrameMessage, HostMessage, isEmbedMessage } from '@common/embed/embed-messages';

import { add, addBadge, addLauncherButton, drawBadge, dress } from './elements';
import { EmbedOptions } from './embed-options';
import { STORAGE_PREFIX, clearStorage, readStorage, removeFromStorage, writeStorage } from './embed-storage';
import { callHandler } from './handlers';
import { clientOrigin } from './script-address';

const THEME_KEY = 'halvio-ui-theme';
const MARGIN = '20px';

/** The room that is left in the window beside a distance. A site may have given it without a unit, as in "0". */
const roomIn = (size: string, distance = MARGIN) =>
  `calc(${size} - ${distance === '0' ? '0px' : distance} - ${MARGIN})`;

/** One embed in a site's page: the client in a frame, and in launcher mode the button that opens it. */
export class HalvioEmbed {
  readonly STORAGE_PREFIX = STORAGE_PREFIX;
  readonly baseUrl = clientOrigin;
  config: EmbedOptions;

  container: HTMLDivElement | undefined;
  iframe: HTMLIFrameElement | undefined;
  launcherButton: HTMLButtonElement | undefined;
  private readonly frameBox: HTMLDivElement;
  private readonly badge: HTMLSpanElement | undefined;

  isVisible = false;
  unreadCount = 0;
  unreadMentions = 0;
  /** True once the frame has got all that the site keeps for it. */
  isInitialized = false;
  isIframeReady = false;

  private get isLauncher(): boolean {
    return this.config.mode === 'launcher';
  }

  constructor(options: EmbedOptions) {
    const isPanel = options.mode === 'launcher';
    this.config = {
      theme: 'sunshine',
      width: isPanel ? '400px' : '100%',
      height: isPanel ? '600px' : '100%',
      zIndex: 9999,
      position: { bottom: MARGIN, right: MARGIN },
      ...options,
    };
    if (this.config.theme) {
      writeStorage(THEME_KEY, this.config.theme);
    }
    this.container = this.addContainer();
    this.frameBox = this.addFrameBox(this.container);
    this.iframe = this.addFrame(this.frameBox);
    if (this.isLauncher) {
      this.launcherButton = addLauncherButton(this.container);
      this.launcherButton.addEventListener('click', () => this.show());
      this.badge = addBadge(this.launcherButton);
    }
    window.addEventListener('message', this.receive);
  }

  show(): void {
    this.setVisible(true);
  }

  hide(): void {
    this.setVisible(false);
  }

  toggle(): void {
    this.setVisible(!this.isVisible);
  }

  navigateToChannel(channelId: string): void {
    this.postMessage({ type: EmbedMessageType.NavigateToChannel, channelId });
  }

  setTheme(theme: string): void {
    this.config = { ...this.config, theme };
    writeStorage(THEME_KEY, theme);
    this.postMessage({ type: EmbedMessageType.SetTheme, theme });
  }

  getUnreadCount(): { total: number; mentions: number } {
    return { total: this.unreadCount, mentions: this.unreadMentions };
  }

  /** Removes the embed from the page. What it has stored stays for the next visit. */
  destroy(): void {
    window.removeEventListener('message', this.receive);
    this.container?.remove();
    this.container = this.iframe = this.launcherButton = undefined;
  }

  getEmbedStorage(): Record<string, string> {
    return readStorage();
  }

  setEmbedStorageItem(key: string, value: string): void {
    writeStorage(key, value);
  }

  removeEmbedStorageItem(key: string): void {
    removeFromStorage(key);
  }

  /** Forgets everything, the sign-in included. */
  clearEmbedStorage(): void {
    clearStorage();
  }

  postMessage(message: HostMessage): void {
    this.iframe?.contentWindow?.postMessage(message, this.baseUrl);
  }

  private addContainer(): HTMLDivElement {
    const { target, zIndex, position } = this.config;
    return add(
      target,
      'div',
      'halvio-embed-container',
      this.isLauncher
        ? {
            position: 'fixed',
            zIndex: String(zIndex),
            bottom: position?.bottom || MARGIN,
            right: position?.right || MARGIN,
            top: position?.top || 'auto',
            left: position?.left || 'auto',
            // Between two opposite sides it would stretch over the site's own links and buttons.
            width: 'fit-content',
            height: 'fit-content',
            margin: '0 auto auto 0',
            // Small windows show all of the panel as well, with the button that closes it.
            display: 'flex',
            flexDirection: 'column',
            maxWidth: roomIn('100vw', position?.left || position?.right),
            maxHeight: roomIn('100vh', position?.top || position?.bottom),
          }
        : { position: 'relative', width: '100%', height: '100%' },
    );
  }

  private addFrameBox(container: Element): HTMLDivElement {
    const { width = '', height = '' } = this.config;
    return add(container, 'div', 'halvio-frame-container', {
      width,
      height,
      overflow: 'hidden',
      ...(this.isLauncher && {
        display: 'none',
        maxWidth: '100%',
        borderRadius: '12px',
        boxShadow: '0 4px 24px rgba(0, 0, 0, 0.15)',
      }),
    });
  }

  /** The frame loads at once, even in a closed panel, so that its badge counts from the start. */
  private addFrame(frameBox: Element): HTMLIFrameElement {
    const frame = document.createElement('iframe');
    frame.className = 'halvio-embed-iframe';
    frame.title = 'Halvio Chat';
    frame.allow = 'clipboard-read; clipboard-write';
    frame.src = this.frameAddress();
    dress(frame, { width: '100%', height: '100%', border: 'none' });
    frameBox.append(frame);
    return frame;
  }

  private frameAddress(): string {
    const { theme, mode, channelId } = this.config;
    const page = this.isLauncher
      ? 'full'
      : channelId
        ? `channel/${encodeURIComponent(channelId)}`
        : 'channels';
    const fragment = new URLSearchParams({ ...(theme && { theme }), embedMode: mode ?? 'inline' });
    return `${this.baseUrl}/embed/${page}#${fragment}`;
  }

  private setVisible(isVisible: boolean): void {
    this.isVisible = isVisible;
    const { launcherButton, iframe } = this;
    if (launcherButton) {
      const { activeElement } = document;
      this.frameBox.style.display = isVisible ? 'block' : 'none';
      launcherButton.style.display = isVisible ? 'none' : 'flex';
      // One of the two is hidden now. If it had the focus, the other one gets it.
      if (activeElement === launcherButton) {
        iframe?.focus();
      } else if (activeElement === iframe) {
        launcherButton.focus();
      }
    }
    if (this.isIframeReady) {
      this.postMessage({ type: EmbedMessageType.SetVisibility, visible: isVisible });
    }
  }

  private readonly receive = ({ origin, source, data }: MessageEvent<unknown>): void => {
    // Other embeds on the page have frames of the same origin.
    if (origin === this.baseUrl && source === this.iframe?.contentWindow && isEmbedMessage(data)) {
      this.handle(data as FrameMessage);
    }
  };

  private handle(message: FrameMessage): void {
    const { config } = this;
    switch (message.type) {
      case EmbedMessageType.Ready:
        this.isIframeReady = true;
        callHandler('ready', config.onReady, []);
        this.initialize();
        break;
      case EmbedMessageType.UnreadCountsChanged:
        this.unreadCount = message.total || 0;
        this.unreadMentions = message.mentions || 0;
        if (this.badge) {
          drawBadge(this.badge, this.unreadCount, this.unreadMentions);
        }
        callHandler('unreadCountChange', config.onUnreadCountChange, [this.unreadCount, this.unreadMentions]);
        break;
      case EmbedMessageType.ChannelSelected:
        callHandler('channelSelected', config.onChannelSelected, [message.channelId, message.channelName]);
        break;
      case EmbedMessageType.RequestMinimize:
        this.hide();
        callHandler('minimize', config.onMinimize, []);
        break;
      case EmbedMessageType.AuthRequired:
        callHandler('authRequired', config.onAuthRequired, [message.reason]);
        break;
      case EmbedMessageType.Error:
        callHandler('error', config.onError, [message.code, message.message]);
        break;
      case EmbedMessageType.StorageSet:
        if (this.isInitialized) {
          writeStorage(message.key, message.value);
        }
        break;
      case EmbedMessageType.StorageRemove:
        if (this.isInitialized) {
          removeFromStorage(message.key);
        }
        break;
    }
  }

  private initialize(): void {
    const { theme, channelId, mode } = this.config;
    this.postMessage({
      type: EmbedMessageType.Initialize,
      theme,
      channelId,
      embedMode: mode,
      storage: readStorage(),
    });
    this.isInitialized = true;
  }
}

import type { BrowserWindow, WebContents } from 'electron';

import type { EventName, EventPayload } from '../bridge/operations';
import { sendToPage } from '../bridge/page-events';
import type { ElectronLogger } from '../host/electron-logger';

const SHOW_AT_LATEST_MS = 10_000;

/** The window of the client. On macOS the app can run without one. */
export class MainWindow {
  private window: BrowserWindow | undefined;
  /** True until the page has been drawn. */
  private isBlank = false;

  constructor(private readonly logger: ElectronLogger) {}

  get current(): BrowserWindow | undefined {
    return this.window;
  }

  get page(): WebContents | undefined {
    return this.window?.webContents;
  }

  /**
   * Takes a new window, and shows it when its page has been drawn. If the graphics process fails that never
   * happens, so it is shown after a while in any case.
   */
  take(window: BrowserWindow, show: () => void): void {
    this.window = window;
    this.isBlank = true;
    const showFor = (reason: string) => () => {
      clearTimeout(timer);
      if (this.window === window && this.isBlank) {
        this.isBlank = false;
        this.logger.debug(`Showing main window (${reason})`);
        show();
      }
    };
    const timer = setTimeout(showFor('timeout-fallback'), SHOW_AT_LATEST_MS);
    window.once('ready-to-show', showFor('ready-to-show'));
    window.once('closed', () => {
      clearTimeout(timer);
      this.window = undefined;
    });
  }

  /**
   * Brings the window to the front, even if it is hidden, minimized or behind others. A blank one is skipped,
   * because it shows by itself when it has been drawn.
   */
  show(): void {
    if (this.window && !this.isBlank) {
      if (this.window.isMinimized()) {
        this.window.restore();
      }
      this.window.show();
    }
  }

  /** Sends an event to the window's page, if there is a window. */
  send<Name extends EventName>(name: Name, ...payload: EventPayload<Name>): void {
    if (this.page) {
      sendToPage(this.page, name, ...payload);
    }
  }
}

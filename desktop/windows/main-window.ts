import type { BrowserWindow, WebContents } from 'electron';

import type { EventName, EventPayload } from '../bridge/operations';
import { sendToPage } from '../bridge/page-events';
import type { ElectronLogger } from '../host/electron-logger';

const SHOW_AT_LATEST_MS = 10_000;

/** The one window of the client, while there is one: on macOS the app goes on without it. */
export class MainWindow {
  private window: BrowserWindow | undefined;
  /** Its page has still to draw. */
  private isBlank = false;

  constructor(private readonly logger: ElectronLogger) {}

  get current(): BrowserWindow | undefined {
    return this.window;
  }

  get page(): WebContents | undefined {
    return this.window?.webContents;
  }

  /** Takes a new window. Where the graphics process fails a page never draws: it shows all the same. */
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
   * Brings it to the front, whether it was hidden, minimized or behind others. While it is blank it stays
   * away: it comes by itself, as it was left.
   */
  show(): void {
    if (this.window && !this.isBlank) {
      if (this.window.isMinimized()) {
        this.window.restore();
      }
      this.window.show();
    }
  }

  /** Without a window nobody is told. */
  send<Name extends EventName>(name: Name, ...payload: EventPayload<Name>): void {
    if (this.page) {
      sendToPage(this.page, name, ...payload);
    }
  }
}

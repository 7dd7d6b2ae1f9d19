import type { BrowserWindow } from 'electron';

interface HostState {
  /** Empty before the start and, on macOS, after it was closed for good. */
  mainWindow: BrowserWindow | undefined;
  /** A quit has been asked for: closing the main window no longer only hides it. */
  isQuitting: boolean;
}

/** What the parts of the host share. */
export const hostState: HostState = { mainWindow: undefined, isQuitting: false };

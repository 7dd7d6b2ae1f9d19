import type { BrowserWindowConstructorOptions, WebPreferences } from 'electron';
import { join } from 'node:path';

/**
 * Without a frame, because the client draws its own title bar. On macOS the system's buttons stay and lie
 * over the page.
 */
export const frameOptions: BrowserWindowConstructorOptions = {
  frame: process.platform === 'darwin',
  titleBarStyle: 'hidden',
  // On other systems the icon comes from the program file.
  ...(process.platform === 'linux' && { icon: join(__dirname, 'assets/icons/app.png') }),
};

/** Pages get the bridge script and no other access to the host. */
export const pagePreferences: WebPreferences = {
  preload: join(__dirname, 'bridge.cjs'),
  contextIsolation: true,
  sandbox: true,
  nodeIntegration: false,
};

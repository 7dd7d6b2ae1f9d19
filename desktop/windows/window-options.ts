import type { BrowserWindowConstructorOptions, WebPreferences } from 'electron';
import { join } from 'node:path';

/** The client draws its own title bar; macOS keeps its window buttons, over the page. */
export const frameOptions: BrowserWindowConstructorOptions = {
  frame: process.platform === 'darwin',
  titleBarStyle: 'hidden',
  // Elsewhere it comes from the program itself.
  ...(process.platform === 'linux' && { icon: join(__dirname, 'assets/icons/app.png') }),
};

/** Each page gets the bridge script and sees nothing else of the host. */
export const pagePreferences: WebPreferences = {
  preload: join(__dirname, 'bridge.cjs'),
  contextIsolation: true,
  sandbox: true,
  nodeIntegration: false,
};

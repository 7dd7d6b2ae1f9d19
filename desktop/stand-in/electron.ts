import { createRequire, registerHooks } from 'node:module';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';

import { app } from './app';
import { takeOrders } from './remote-control';

/*
 * Plays the desktop runtime where its binary can't be had: run with a host's folder, it gives the host this
 * module for `electron`.
 */
export { app };
export { BrowserWindow } from './browser-window';
export { ipcMain } from './ipc-main';
export {
  Menu,
  Notification,
  Tray,
  clipboard,
  dialog,
  globalShortcut,
  nativeImage,
  nativeTheme,
  powerMonitor,
  powerSaveBlocker,
  screen,
  shell,
} from './native';
export { session } from './session';

registerHooks({
  resolve: (specifier, context, next) =>
    specifier === 'electron'
      ? { url: pathToFileURL(__filename).href, format: 'commonjs', shortCircuit: true }
      : next(specifier, context),
});
takeOrders();
const folder = resolve(app.getAppPath());
createRequire(folder)(folder);
void app.start();

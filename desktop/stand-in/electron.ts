import { createRequire, registerHooks } from 'node:module';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';

import { CommandLine } from './command-line';
import { takeOrders } from './remote-control';
import { createRuntime } from './runtime';

/*
 * Replaces Electron where its program can't be installed. It is started with a host's folder, and the host
 * gets it as the module `electron`.
 */

// Removes an argument, so that the host finds its folder and arguments in the same places as in Electron.
process.argv.splice(1, 1);
if (process.platform !== 'win32') {
  process.execPath = join(__dirname, 'electron');
}

const runtime = createRuntime(new CommandLine(process.argv), (code) => process.exit(code));
export const {
  app,
  BrowserWindow,
  clipboard,
  desktopCapturer,
  dialog,
  globalShortcut,
  ipcMain,
  Menu,
  nativeImage,
  nativeTheme,
  Notification,
  powerMonitor,
  powerSaveBlocker,
  screen,
  session,
  shell,
  Tray,
} = runtime.electron;

registerHooks({
  resolve: (specifier, context, next) =>
    specifier === 'electron'
      ? { url: pathToFileURL(__filename).href, format: 'commonjs', shortCircuit: true }
      : next(specifier, context),
});
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  // The first signal lets pages ask to stay; the second one ends the app in any case.
  process.once(signal, () => {
    process.once(signal, () => void app.exit());
    app.quit();
  });
}
takeOrders(runtime);
const folder = resolve(app.getAppPath());
createRequire(folder)(folder);
void app.start();

import { createRequire, registerHooks } from 'node:module';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';

import { CommandLine } from './command-line';
import { takeOrders } from './remote-control';
import { createRuntime } from './runtime';

/*
 * Plays the desktop runtime where its binary can't be had: run with a host's folder, it gives the host what it
 * asks for as `electron`.
 */

// The host finds its folder and its own arguments where Electron leaves them.
process.argv.splice(1, 1);
if (process.platform !== 'win32') {
  process.execPath = join(__dirname, 'electron');
}

const runtime = createRuntime(new CommandLine(process.argv), (code) => process.exit(code));
export const {
  app,
  BrowserWindow,
  clipboard,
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
  // A page may ask to stay; whoever says it twice means it.
  process.once(signal, () => {
    process.once(signal, () => void app.exit());
    app.quit();
  });
}
takeOrders(runtime);
const folder = resolve(app.getAppPath());
createRequire(folder)(folder);
void app.start();

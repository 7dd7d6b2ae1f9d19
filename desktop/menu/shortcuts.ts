import { BrowserWindow, Event, Input, globalShortcut } from 'electron';

import type { MenuAction } from '@common/menu/app-menu';

import { sendToMainPage } from '../bridge/page-events';
import type { AppControl } from '../host/app-control';
import { ElectronLogger } from '../host/electron-logger';
import {
  cycleLogLevel,
  openAllDevTools,
  openGpuDiagnosticsWindow,
  switchBackend,
} from './developer-commands';

type Command = (control: AppControl) => void;

const menuAction =
  (action: MenuAction): Command =>
  () =>
    sendToMainPage('onMenuAction', action);

/** Beside the keys of the native menu. */
const MAC_SHORTCUTS: Record<string, Command> = {
  'CommandOrControl+Shift+Q': openGpuDiagnosticsWindow,
  'CommandOrControl+Shift+T': switchBackend,
  'CommandOrControl+Shift+D': openAllDevTools,
  'CommandOrControl+Shift+L': cycleLogLevel,
  'Command+[': menuAction('go-back'),
  'Command+]': menuAction('go-forward'),
};

const WINDOW_KEYS: Record<string, Command> = {
  'Control+Shift+q': openGpuDiagnosticsWindow,
  'Control+Shift+t': switchBackend,
  'Control+Shift+d': openAllDevTools,
  'Control+Shift+l': cycleLogLevel,
  'Alt+arrowleft': menuAction('go-back'),
  'Alt+arrowright': menuAction('go-forward'),
  'Control+m': menuAction('minimize'),
  'Control+Shift+m': menuAction('maximize'),
  'Control+r': menuAction('reload'),
  'Control+Shift+r': menuAction('force-reload'),
  'Control+l': () => void ElectronLogger.downloadLogFile(),
  'Control+n': () => sendToMainPage('createDM'),
  'Control+Shift+n': () => sendToMainPage('createChannel'),
  'Control+g': menuAction('go-to'),
  'Control+f': menuAction('find'),
  'Control+o': menuAction('all-organizations'),
  'Control+h': menuAction('open-documentation'),
  'Control+t': menuAction('toggle-todos'),
  'Shift+escape': menuAction('mark-all-read'),
};

/**
 * Gives the main window its keys. On macOS they are grabbed from the system while the window has the focus;
 * Wayland refuses such grabs, so elsewhere the window looks at each key before its page does.
 */
export function bindShortcuts(window: BrowserWindow, control: AppControl): void {
  if (process.platform === 'darwin') {
    window.on('focus', () => initGlobalShortcuts(control));
    window.on('blur', () => globalShortcut.unregisterAll());
  } else {
    window.webContents.on('before-input-event', (event, input) =>
      handleMainWindowInput(event, input, control),
    );
  }
}

function initGlobalShortcuts(control: AppControl): void {
  globalShortcut.unregisterAll();
  for (const [accelerator, run] of Object.entries(MAC_SHORTCUTS)) {
    globalShortcut.register(accelerator, () => run(control));
  }
}

/** A held combination fires once. */
function handleMainWindowInput(event: Event, input: Input, control: AppControl): void {
  const { control: isControl, shift, alt, key } = input;
  const keys = [isControl && 'Control', shift && 'Shift', alt && 'Alt', key.toLowerCase()];
  const run = WINDOW_KEYS[keys.filter(Boolean).join('+')];
  if (run && input.type === 'keyDown') {
    event.preventDefault();
    if (!input.isAutoRepeat) {
      run(control);
    }
  }
}

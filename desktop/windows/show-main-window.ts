import { hostState } from '../host/host-state';

/** Brings the main window to the front, whether it was hidden, minimized or behind others. */
export function showMainWindow(): void {
  const window = hostState.mainWindow;
  if (window?.isMinimized()) {
    window.restore();
  }
  window?.show();
}

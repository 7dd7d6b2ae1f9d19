import { BrowserWindow } from 'electron';

import { sendToMainPage } from '../bridge/page-events';
import type { AppControl } from '../host/app-control';
import { ElectronLogger } from '../host/electron-logger';

const GPU_PAGE = 'chrome://gpu';
const RELAUNCH_DELAY_MS = 1000;

let gpuInfoWindow: BrowserWindow | undefined;

/** What the engine says about the graphics of this machine. */
export function openGpuDiagnosticsWindow(): void {
  if (gpuInfoWindow && !gpuInfoWindow.isDestroyed()) {
    gpuInfoWindow.focus();
    return;
  }
  const window = new BrowserWindow({
    width: 960,
    height: 720,
    show: false,
    title: 'GPU Diagnostics',
    webPreferences: { contextIsolation: true, sandbox: true, nodeIntegration: false },
  });
  gpuInfoWindow = window;
  window.once('ready-to-show', () => window.show());
  window.once('closed', () => (gpuInfoWindow = undefined));
  window
    .loadURL(GPU_PAGE)
    .catch((error: unknown) => ElectronLogger.error(`Failed to load ${GPU_PAGE} window`, error));
}

/** The page stores the choice; the next start follows it. */
export function switchBackend(control: AppControl): void {
  sendToMainPage('toggleBlueGreenApi');
  setTimeout(() => control.relaunchApp(), RELAUNCH_DELAY_MS);
}

export function openAllDevTools(): void {
  for (const { webContents } of BrowserWindow.getAllWindows()) {
    webContents.openDevTools({ mode: 'detach' });
  }
}

export function cycleLogLevel(control: AppControl): void {
  control.applyLogLevel(ElectronLogger.changeLogLevel());
}

import type { BrowserWindow } from 'electron';

import type { AppExit } from '../host/app-exit';
import type { ElectronLogger } from '../host/electron-logger';
import type { LogLevels } from '../host/log-levels';
import type { Runtime } from '../host/runtime';
import type { MainWindow } from '../windows/main-window';

const GPU_PAGE = 'chrome://gpu';
const RELAUNCH_DELAY_MS = 1000;

/** Commands for developers that only have keys and no menu entry. */
export class DeveloperCommands {
  private gpuInfoWindow: BrowserWindow | undefined;

  constructor(
    private readonly electron: Runtime<'BrowserWindow'>,
    private readonly logger: ElectronLogger,
    private readonly logLevels: LogLevels,
    private readonly mainWindow: MainWindow,
    private readonly exit: AppExit,
  ) {}

  /** Opens Chromium's report about the graphics of this machine. */
  openGpuDiagnosticsWindow(): void {
    if (this.gpuInfoWindow && !this.gpuInfoWindow.isDestroyed()) {
      this.gpuInfoWindow.focus();
      return;
    }
    const window = new this.electron.BrowserWindow({
      width: 960,
      height: 720,
      show: false,
      title: 'GPU Diagnostics',
      webPreferences: { contextIsolation: true, sandbox: true, nodeIntegration: false },
    });
    this.gpuInfoWindow = window;
    window.once('ready-to-show', () => window.show());
    window.once('closed', () => (this.gpuInfoWindow = undefined));
    window
      .loadURL(GPU_PAGE)
      .catch((error: unknown) => this.logger.error(`Failed to load ${GPU_PAGE} window`, error));
  }

  /** The page stores the choice, which takes effect at the next start. */
  switchBackend(): void {
    this.mainWindow.send('toggleBlueGreenApi');
    setTimeout(() => this.exit.relaunchApp(), RELAUNCH_DELAY_MS);
  }

  openAllDevTools(): void {
    for (const { webContents } of this.electron.BrowserWindow.getAllWindows()) {
      webContents.openDevTools({ mode: 'detach' });
    }
  }

  cycleLogLevel(): void {
    this.logLevels.applyLogLevel(this.logger.changeLogLevel());
  }
}

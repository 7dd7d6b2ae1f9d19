import type { ElectronLogger } from '../host/electron-logger';
import type { Runtime } from '../host/runtime';
import type { MainWindow } from '../windows/main-window';

/** Tells the client when the system sleeps or the screen is locked, so that it can pause its work. */
export class PowerEvents {
  constructor(
    private readonly electron: Runtime<'powerMonitor'>,
    private readonly logger: ElectronLogger,
    private readonly mainWindow: MainWindow,
  ) {}

  initPowerMonitorListeners(): void {
    this.logger.debug('Initializing power monitor listeners');
    const { powerMonitor } = this.electron;
    powerMonitor.on('suspend', () => this.mainWindow.send('suspend'));
    powerMonitor.on('resume', () => this.mainWindow.send('resume'));
    powerMonitor.on('lock-screen', () => this.mainWindow.send('lockScreen'));
    powerMonitor.on('unlock-screen', () => this.mainWindow.send('unlockScreen'));
  }
}

import type { LogLevel } from '@common/desktop/desktop-bridge';

import type { MainWindow } from '../windows/main-window';
import type { ElectronLogger } from './electron-logger';
import type { HalvioStore } from './halvio-store';

/** Changes the log level, whoever asks for it, and stores it for the next start. */
export class LogLevels {
  private readonly followers: (() => void)[] = [];

  constructor(
    private readonly logger: ElectronLogger,
    private readonly store: HalvioStore,
    private readonly mainWindow: MainWindow,
  ) {}

  follow(listener: () => void): void {
    this.followers.push(listener);
  }

  applyLogLevel(level: LogLevel): void {
    this.logger.setLogLevel(level);
    this.store.set({ logLevel: level });
    this.mainWindow.send('changeLogLevel', level);
    this.followers.forEach((listener) => listener());
  }
}

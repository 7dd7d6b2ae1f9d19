import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';

import { ElectronServiceBus } from '../desktop-bridge/electron-service-bus';
import { WindowToken } from '../environment/window-token';

/**
 * The client's one logger: the console and, inside the desktop host, the host's log file. Callers start
 * with their class name in square brackets.
 */
@Service()
export class LoggerService {
  private readonly desktop = inject(ElectronServiceBus);

  constructor() {
    fromEvent<ErrorEvent>(inject(WindowToken), 'error')
      .pipe(takeUntilDestroyed())
      .subscribe(({ message }) => this.error(message));
  }

  debug(...values: unknown[]): void {
    console.debug(...values);
    this.desktop.logDebug(...values);
  }

  info(...values: unknown[]): void {
    console.info(...values);
    this.desktop.logInfo(...values);
  }

  warn(...values: unknown[]): void {
    console.warn(...values);
    this.desktop.logWarn(...values);
  }

  error(...values: unknown[]): void {
    console.error(...values);
    this.desktop.logError(...values);
  }
}

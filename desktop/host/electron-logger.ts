import type { MainLogger } from 'electron-log';
import type { AppUpdater } from 'electron-updater';
import { copyFileSync } from 'node:fs';
import { basename } from 'node:path';

import type { LogLevel } from '@common/desktop/desktop-bridge';

import type { Runtime } from './runtime';
import { withoutSecrets } from './without-secrets';

const MAX_SIZE = 5 * 1024 * 1024;

const NEXT_LEVEL: Record<LogLevel, LogLevel> = { debug: 'info', info: 'warn', warn: 'error', error: 'debug' };

/**
 * The log of the host and its pages. The console shows everything, the file only messages from the chosen
 * level on.
 */
export class ElectronLogger {
  constructor(
    private readonly electron: Runtime<'dialog'>,
    private readonly log: MainLogger,
  ) {
    log.transports.file.maxSize = MAX_SIZE;
    log.transports.file.level = 'error';
    log.transports.console.level = 'silly';
    log.hooks.push((message) => ({ ...message, data: message.data.map(withoutSecrets) }));
    log.eventLogger.startLogging();
  }

  debug(...values: unknown[]): void {
    this.log.debug(...values);
  }

  info(...values: unknown[]): void {
    this.log.info(...values);
  }

  warn(...values: unknown[]): void {
    this.log.warn(...values);
  }

  error(...values: unknown[]): void {
    this.log.error(...values);
  }

  setLogLevel(level: LogLevel): void {
    this.log.transports.file.level = level;
  }

  getLogLevel(): LogLevel {
    return this.log.transports.file.level as LogLevel;
  }

  /** Goes to the next log level, and from the last one back to the first. */
  changeLogLevel(): LogLevel {
    const level = NEXT_LEVEL[this.getLogLevel()];
    this.setLogLevel(level);
    return level;
  }

  setAppUpdaterLogger(updater: AppUpdater): void {
    updater.logger = this.log;
  }

  async downloadLogFile(): Promise<void> {
    try {
      const { path } = this.log.transports.file.getFile();
      const { canceled, filePath } = await this.electron.dialog.showSaveDialog({
        title: 'Save Log File',
        defaultPath: basename(path),
        filters: [{ name: 'Log Files', extensions: ['log', 'txt'] }],
      });
      if (!canceled && filePath) {
        copyFileSync(path, filePath);
        this.info(`Log file downloaded to ${filePath}`);
      }
    } catch (error) {
      this.error('Failed to download log file:', error);
    }
  }
}

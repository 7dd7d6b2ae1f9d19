import { dialog } from 'electron';
import log from 'electron-log/main';
import type { AppUpdater } from 'electron-updater';
import { copyFileSync } from 'node:fs';
import { basename } from 'node:path';

import type { LogLevel } from '@common/desktop/desktop-bridge';

import { withoutSecrets } from './without-secrets';

const MAX_SIZE = 5 * 1024 * 1024;

const NEXT_LEVEL: Record<LogLevel, LogLevel> = { debug: 'info', info: 'warn', warn: 'error', error: 'debug' };

log.transports.file.maxSize = MAX_SIZE;
log.transports.file.level = 'error';
log.transports.console.level = 'silly';
log.hooks.push((message) => ({ ...message, data: message.data.map(withoutSecrets) }));
log.eventLogger.startLogging();
// Whatever started the app, a terminal or a browser, may go before it and take the console along.
for (const output of [process.stdout, process.stderr]) {
  output.on('error', () => undefined);
}

/** The one log of the host and its pages: everything on the console, from the chosen level on in the file. */
export class ElectronLogger {
  static debug(...values: unknown[]): void {
    log.debug(...values);
  }

  static info(...values: unknown[]): void {
    log.info(...values);
  }

  static warn(...values: unknown[]): void {
    log.warn(...values);
  }

  static error(...values: unknown[]): void {
    log.error(...values);
  }

  static setLogLevel(level: LogLevel): void {
    log.transports.file.level = level;
  }

  static getLogLevel(): LogLevel {
    return log.transports.file.level as LogLevel;
  }

  /** One step along debug, info, warn, error and round again. */
  static changeLogLevel(): LogLevel {
    const level = NEXT_LEVEL[this.getLogLevel()];
    this.setLogLevel(level);
    return level;
  }

  static setAppUpdaterLogger(updater: AppUpdater): void {
    updater.logger = log;
  }

  static async downloadLogFile(): Promise<void> {
    try {
      const { path } = log.transports.file.getFile();
      const { canceled, filePath } = await dialog.showSaveDialog({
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

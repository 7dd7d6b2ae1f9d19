import type { LogLevel } from '@common/desktop/desktop-bridge';

/** What pages, menus and keys may ask of the app as a whole. */
export interface AppControl {
  applyLogLevel(level: LogLevel): void;
  clearAppData(): Promise<void>;
  relaunchApp(): void;
}

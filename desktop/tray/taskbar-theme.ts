import type { BrowserWindow } from 'electron';
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

import type { ElectronLogger } from '../host/electron-logger';
import type { Runtime } from '../host/runtime';

const CACHE_MS = 30_000;
/** Windows may announce a change before the registry contains it, so that is read several times. */
const RECHECK_DELAYS_MS = [0, 500, 1500, 4000];
const WM_SETTINGCHANGE = 0x001a;

const QUERY = [
  'query',
  'HKCU\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Themes\\Personalize',
  '/v',
  'SystemUsesLightTheme',
];

/** Whether the taskbar of Windows is dark. It may differ from the apps, and only the registry tells. */
export class TaskbarTheme {
  private isDark: boolean | undefined;
  private readAt = 0;
  private rechecks: NodeJS.Timeout[] = [];

  constructor(
    private readonly electron: Runtime<'nativeTheme'>,
    private readonly logger: ElectronLogger,
    private readonly onChange: () => void,
  ) {}

  /** Returns the last known answer. If it has become outdated, `onChange` is called later. */
  isTaskbarDark(): boolean {
    if (this.isDark === undefined || Date.now() - this.readAt >= CACHE_MS) {
      void this.refresh();
    }
    return this.isDark ?? this.electron.nativeTheme.shouldUseDarkColors;
  }

  /** Windows announces a change only to windows. */
  followWindow(window: BrowserWindow): void {
    window.hookWindowMessage(WM_SETTINGCHANGE, () => {
      this.logger.debug('Updating tray icon for os theme change (WM_SETTINGCHANGE)');
      this.recheck();
    });
  }

  recheck(): void {
    this.stop();
    this.rechecks = RECHECK_DELAYS_MS.map((delay) => setTimeout(() => void this.refresh(), delay));
  }

  stop(): void {
    this.rechecks.forEach(clearTimeout);
    this.rechecks = [];
  }

  private async refresh(): Promise<void> {
    // Set before reading, so that callers don't start a second read meanwhile.
    this.readAt = Date.now();
    const before = this.isDark;
    try {
      const { stdout } = await promisify(execFile)('reg', QUERY);
      this.isDark = !/SystemUsesLightTheme\s+REG_DWORD\s+0x0*1\b/.test(stdout);
    } catch {
      this.isDark = this.electron.nativeTheme.shouldUseDarkColors;
    }
    if (this.isDark !== before) {
      this.logger.debug(`Taskbar theme changed to ${this.isDark ? 'dark' : 'light'}`);
      this.onChange();
    }
  }
}

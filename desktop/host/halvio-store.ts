import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import type { ElectronLogger } from './electron-logger';
import type { Runtime } from './runtime';
import { Settings, defaultSettings, readSettings } from './settings';

/** The host's few settings, kept in one file of the user's data directory. */
export class HalvioStore {
  private file: string | undefined;
  private store = defaultSettings({ width: 0, height: 0 });

  constructor(
    private readonly electron: Runtime<'screen'>,
    private readonly logger: ElectronLogger,
  ) {}

  initStore(userDataDirectory: string): void {
    this.file = join(userDataDirectory, 'halvio-store.json');
    const defaults = this.getDefaultValues();
    try {
      this.store = readSettings(readFileSync(this.file, 'utf8'), defaults);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') {
        this.logger.error('Error reading store file, initializing with default values', error);
      }
      this.store = defaults;
      this.saveStore();
    }
  }

  get<Key extends keyof Settings>(key: Key): Settings[Key] {
    return this.store[key];
  }

  set(values: Partial<Settings>): void {
    Object.assign(this.store, values);
    this.saveStore();
  }

  getDefaultValues(): Settings {
    return defaultSettings(this.electron.screen.getPrimaryDisplay().workArea);
  }

  /** Writes a new file and then renames it, so that an interruption never leaves half a file. */
  private saveStore(): void {
    if (!this.file) {
      return;
    }
    const draft = `${this.file}.new`;
    try {
      writeFileSync(draft, JSON.stringify(this.store));
      renameSync(draft, this.file);
    } catch (error) {
      this.logger.error('Error writing store file', error);
    }
  }
}

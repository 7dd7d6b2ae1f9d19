import { screen } from 'electron';
import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import { ElectronLogger } from './electron-logger';
import { Settings, defaultSettings, readSettings } from './settings';

/** The host's few settings, kept in one file of the user's data directory. */
export class HalvioStore {
  private static file: string | undefined;
  private static store: Settings;

  static initStore(userDataDirectory: string): void {
    this.file = join(userDataDirectory, 'halvio-store.json');
    const defaults = this.getDefaultValues();
    try {
      this.store = readSettings(readFileSync(this.file, 'utf8'), defaults);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') {
        ElectronLogger.error('Error reading store file, initializing with default values', error);
      }
      this.store = defaults;
      this.saveStore();
    }
  }

  static get<Key extends keyof Settings>(key: Key): Settings[Key] {
    return this.store[key];
  }

  static set(values: Partial<Settings>): void {
    Object.assign(this.store, values);
    this.saveStore();
  }

  static getDefaultValues(): Settings {
    return defaultSettings(screen.getPrimaryDisplay().workArea);
  }

  /** Written beside and renamed: whatever interrupts it, a whole file is left. */
  private static saveStore(): void {
    if (!this.file) {
      return;
    }
    const draft = `${this.file}.new`;
    try {
      writeFileSync(draft, JSON.stringify(this.store));
      renameSync(draft, this.file);
    } catch (error) {
      ElectronLogger.error('Error writing store file', error);
    }
  }
}

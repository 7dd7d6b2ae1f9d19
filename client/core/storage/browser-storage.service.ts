import type { StorageMessage } from '@common/embed/embed-messages';

import { isEmbeddedPage } from '../environment/embedded-page';

type StorageType = 'localStorage' | 'sessionStorage';

const DEFAULT_PREFIX = 'halvio-ui';

/**
 * The client's only access to the browser's storage. Where that is refused or full, values are kept in
 * memory. An embedded page has its host page store them.
 */
export class BrowserStorageService {
  private static hasAccessToStorage = true;
  private static hostOrigin: string | undefined;
  private static readonly memory = {
    localStorage: new Map<string, string>(),
    sessionStorage: new Map<string, string>(),
  };
  /** Keys whose newest value didn't fit into the storage, so that it is read from memory. */
  private static readonly overQuota = new Set<string>();

  static getStorageKey(key: string, prefix = DEFAULT_PREFIX): string {
    return `${prefix}-${key}`;
  }

  static getLocalStorageItem(key: string, prefix?: string): string | null {
    return this.read('localStorage', this.getStorageKey(key, prefix));
  }

  static setLocalStorageItem(key: string, value: string, prefix?: string): void {
    this.write('localStorage', this.getStorageKey(key, prefix), value);
  }

  static removeLocalStorageItem(key: string, prefix?: string): void {
    this.remove('localStorage', this.getStorageKey(key, prefix));
  }

  static getSessionStorageItem(key: string, prefix?: string): string | null {
    return this.read('sessionStorage', this.getStorageKey(key, prefix));
  }

  static setSessionStorageItem(key: string, value: string, prefix?: string): void {
    this.write('sessionStorage', this.getStorageKey(key, prefix), value);
  }

  static removeSessionStorageItem(key: string, prefix?: string): void {
    this.remove('sessionStorage', this.getStorageKey(key, prefix));
  }

  /** Set once the host page's origin has been verified; until then nothing is sent to it. */
  static setHostOrigin(origin: string): void {
    this.hostOrigin = origin;
  }

  static hydrateFromHost(values: Readonly<Record<string, string>>): void {
    for (const [fullKey, value] of Object.entries(values)) {
      this.memory.localStorage.set(fullKey, value);
    }
  }

  static getLocalStorageDict(): Record<string, string> {
    return Object.fromEntries(this.memory.localStorage);
  }

  private static read(type: StorageType, fullKey: string): string | null {
    const storage = this.overQuota.has(`${type}:${fullKey}`) ? undefined : this.usableStorage(type);
    return storage ? storage.getItem(fullKey) : (this.memory[type].get(fullKey) ?? null);
  }

  private static write(type: StorageType, fullKey: string, rawValue: string): void {
    const value = normalized(rawValue);
    this.memory[type].set(fullKey, value);
    if (isEmbeddedPage) {
      if (type === 'localStorage') {
        this.relay({ type: 'halvio:storage-set', key: fullKey, value });
      }
      return;
    }
    const storage = this.usableStorage(type);
    if (!storage) {
      return;
    }
    try {
      storage.setItem(fullKey, value);
      this.overQuota.delete(`${type}:${fullKey}`);
    } catch (error) {
      if (!this.overQuota.size) {
        console.warn('Storage not Available: ', error);
      }
      this.overQuota.add(`${type}:${fullKey}`);
    }
  }

  private static remove(type: StorageType, fullKey: string): void {
    this.memory[type].delete(fullKey);
    this.overQuota.delete(`${type}:${fullKey}`);
    if (isEmbeddedPage) {
      if (type === 'localStorage') {
        this.relay({ type: 'halvio:storage-remove', key: fullKey });
      }
      return;
    }
    this.usableStorage(type)?.removeItem(fullKey);
  }

  /** The browser's storage, also when it is full, since its values can still be read. */
  private static usableStorage(type: StorageType): Storage | undefined {
    if (isEmbeddedPage || !this.hasAccessToStorage) {
      return undefined;
    }
    try {
      return window[type];
    } catch (error) {
      console.warn('Storage not Available: ', error);
      this.hasAccessToStorage = false;
      return undefined;
    }
  }

  private static relay(message: StorageMessage): void {
    if (!this.hostOrigin) {
      console.warn('[BrowserStorageService] Cannot sync to host: hostOrigin not set');
      return;
    }
    if (window.parent !== window) {
      window.parent.postMessage(message, this.hostOrigin);
    }
  }
}

/** Makes JSON compact. Bare numbers stay as they are, because long ids would lose digits. */
function normalized(value: string): string {
  try {
    const parsed: unknown = JSON.parse(value);
    return typeof parsed === 'number' ? value : JSON.stringify(parsed);
  } catch {
    return value;
  }
}

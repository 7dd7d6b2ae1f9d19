import { BrowserStorageService } from '../storage/browser-storage.service';

const STARTED_AT = 'desktop-sign-in-started-at';
const PATIENCE_MS = 600_000;

/** Anybody can send a sign-in link: one that this app has asked for needs no question. */
export class ExpectedSignIn {
  static begin(): void {
    BrowserStorageService.setLocalStorageItem(STARTED_AT, String(Date.now()));
  }

  /** Good for one sign-in. */
  static take(): boolean {
    const startedAt = Number(BrowserStorageService.getLocalStorageItem(STARTED_AT) ?? Number.NaN);
    BrowserStorageService.removeLocalStorageItem(STARTED_AT);
    const age = Date.now() - startedAt;
    return age >= 0 && age < PATIENCE_MS;
  }
}

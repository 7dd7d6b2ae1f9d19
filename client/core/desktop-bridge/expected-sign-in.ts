import { BrowserStorageService } from '../storage/browser-storage.service';

const STARTED_AT = 'desktop-sign-in-started-at';
const PATIENCE_MS = 600_000;

/**
 * Remembers that this app has asked for a sign-in link. Anybody can send one, so an unexpected link needs the
 * person's consent.
 */
export class ExpectedSignIn {
  static begin(): void {
    BrowserStorageService.setLocalStorageItem(STARTED_AT, String(Date.now()));
  }

  /** Whether a link is expected. That holds for one sign-in only. */
  static take(): boolean {
    const startedAt = Number(BrowserStorageService.getLocalStorageItem(STARTED_AT) ?? Number.NaN);
    BrowserStorageService.removeLocalStorageItem(STARTED_AT);
    const age = Date.now() - startedAt;
    return age >= 0 && age < PATIENCE_MS;
  }
}

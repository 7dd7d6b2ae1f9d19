import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

const KEY = 'begun-sign-in';
const LIFETIME_MS = 15 * 60_000;

/**
 * Remembers in this tab that the person has left for another provider to sign in. Only then does the way back
 * sign them in without a question, because any site can lead to the same address.
 */
export const BegunSignIn = {
  /** Call this when the person follows the provider's link. */
  mark(): void {
    BrowserStorageService.setSessionStorageItem(KEY, String(Date.now()));
  },

  /** Whether the person has begun a sign-in a short while ago. That counts for one way back only. */
  take(): boolean {
    const age = Date.now() - Number(BrowserStorageService.getSessionStorageItem(KEY) ?? NaN);
    BrowserStorageService.removeSessionStorageItem(KEY);
    return age >= 0 && age < LIFETIME_MS;
  },
};

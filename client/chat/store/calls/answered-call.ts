import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

const KEY = 'answered-call';
const VALID_MS = 120_000;

/**
 * Remembers the call that somebody has answered just before the page switches to the call's org. Without this
 * mark a link only rings: otherwise any link could open the microphone of whoever clicks it.
 */
export function markAsAnswered(callId: string): void {
  BrowserStorageService.setSessionStorageItem(KEY, `${callId} ${Date.now()}`);
}

/** Tells whether the call was answered, only once. */
export function takeAnswered(callId: string): boolean {
  const [answered, at] = (BrowserStorageService.getSessionStorageItem(KEY) ?? '').split(' ');
  BrowserStorageService.removeSessionStorageItem(KEY);
  return answered === callId && Date.now() - Number(at) < VALID_MS;
}

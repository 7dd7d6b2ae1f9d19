import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

const KEY = 'answered-call';
const VALID_MS = 120_000;

/**
 * Remembers the call that somebody has answered just before the page switches to the call's org. Without this
 * mark a link only rings: otherwise any link could open the microphone of whoever clicks it.
 */
export function markAsAnswered(callId: string): void {
  BrowserStorageService.setSessionStorageItem(KEY, JSON.stringify([callId, Date.now()]));
}

/** Tells whether the call was answered, only once. */
export function takeAnswered(callId: string): boolean {
  const mark = BrowserStorageService.getSessionStorageItem(KEY);
  BrowserStorageService.removeSessionStorageItem(KEY);
  const [answered, at] = JSON.parse(mark ?? '[]') as [string?, number?];
  return answered === callId && Date.now() - (at ?? 0) < VALID_MS;
}

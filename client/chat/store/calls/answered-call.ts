import { OneTimeMark } from '@client/core/storage/one-time-mark';

/**
 * The call that somebody has answered just before the page switches to the call's org. Without this mark a link only
 * rings: otherwise any link could open the microphone of whoever clicks it.
 */
export const answeredCall = new OneTimeMark('answered-call', 120_000);

import { OneTimeMark } from '@client/core/storage/one-time-mark';

/**
 * The call room that somebody has just chosen to join, for the time that a sign-in may take. Whoever comes by a mere
 * link is asked first: otherwise any link could open their microphone.
 */
export const chosenRoom = new OneTimeMark('chosen-call-room', 600_000);

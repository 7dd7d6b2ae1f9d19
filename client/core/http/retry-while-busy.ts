import { isConflict } from './http-errors';

const PAUSES_MS = [500, 1000, 2000];

/** Why the service can't do what it was asked for, in the state in which things are; nothing for other failures. */
export function conflictCode(error: unknown): string | undefined {
  return isConflict(error) ? (error.error as { readonly code?: string } | null)?.code : undefined;
}

/** Asks again for a short while if somebody else is changing the same thing right now. */
export async function retryWhileBusy<T>(request: () => Promise<T>): Promise<T> {
  for (const pause of PAUSES_MS) {
    try {
      return await request();
    } catch (error) {
      if (conflictCode(error) !== 'Busy') {
        throw error;
      }
      await new Promise((resolve) => setTimeout(resolve, pause));
    }
  }
  return request();
}

import { isHttpErrorResponse } from './http-errors';

const MOST_TRIES = 5;

/**
 * For records that are saved whole: reads the newest one, and replaces it by what the change makes of it. If somebody
 * else was faster, the service refuses, and the change is made to their record.
 */
export async function replaceNewest<Stored>(
  read: () => Promise<Stored>,
  change: (newest: Stored) => Stored,
  write: (changed: Stored) => Promise<unknown>,
): Promise<Stored> {
  for (let tries = 1; ; tries++) {
    const changed = change(await read());
    try {
      await write(changed);
      return changed;
    } catch (error) {
      if (!isHttpErrorResponse(error) || error.status !== 412 || tries === MOST_TRIES) {
        throw error;
      }
    }
  }
}

/** Whoever wrote waits no longer than this until their text comes back. */
const PAUSES_MS = [0, 1000, 2000];

/** Asks the service a few times within seconds. For requests that nothing else repeats. */
export async function askBriefly<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  let failure: unknown;
  for (const pause of PAUSES_MS) {
    await new Promise((resolve) => setTimeout(resolve, pause));
    try {
      return await ask();
    } catch (error) {
      failure = error;
    }
  }
  throw failure;
}

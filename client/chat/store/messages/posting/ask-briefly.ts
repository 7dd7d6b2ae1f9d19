/**
 * Pauses before each attempt. They are short, because whoever wrote the message waits until it has failed to
 * get the text back.
 */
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

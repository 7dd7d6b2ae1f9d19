/**
 * Does what no request waits for, such as the work of a timer. Nobody else could catch its failure, which would
 * then end the service.
 */
export async function inBackground(work: () => unknown): Promise<void> {
  try {
    await work();
  } catch (error) {
    console.error('Work in the background failed:', error);
  }
}

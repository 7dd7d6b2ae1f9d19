/**
 * Starts a media element. Rejects only when the file can't be played, not when a pause interrupts the start or the
 * browser refuses to play without a click.
 */
export async function startPlaying(element: HTMLMediaElement): Promise<void> {
  try {
    await element.play();
  } catch (failure) {
    const { name } = failure as DOMException;
    if (name !== 'AbortError' && name !== 'NotAllowedError') {
      throw failure;
    }
  }
}

/** Fails only when the medium can't be played: a pause in the same moment or a browser that wants a click first is none. */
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

/** In the background nothing is painted, so nobody waits longer than this. */
const MAX_WAIT_MS = 100;

/** Resolves when the page has painted what it has just drawn, for work that shouldn't hold it up. */
export const painted = () =>
  new Promise<void>((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, MAX_WAIT_MS);
  });

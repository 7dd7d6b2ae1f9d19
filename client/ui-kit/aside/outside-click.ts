/**
 * A click inside one of these doesn't close an aside: it is in an aside, or in something that lies above the
 * page.
 */
const INSIDE = [
  'aside',
  '.vyn-aside-trigger',
  '.collapse-button-container',
  'vyn-emoji-panel',
  'vyn-dialog',
  '.vyn-floating-window',
  '.cdk-overlay-container',
].join(', ');

export function isOutsideOfAsides(target: EventTarget | null): boolean {
  // An element that the click itself has removed can't tell any more where it was.
  return target instanceof Element && target.isConnected && !target.closest(INSIDE);
}

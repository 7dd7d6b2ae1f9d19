/** A click in any of these is meant for the aside, or for something that lies above the page. */
const INSIDE = [
  'aside',
  '.vyn-aside-trigger',
  '.collapse-button-container',
  'vyn-emoji-panel',
  'vyn-dialog',
  '.cdk-overlay-container',
].join(', ');

export function isOutsideOfAsides(target: EventTarget | null): boolean {
  // What the click itself removed can't tell any more where it was.
  return target instanceof Element && target.isConnected && !target.closest(INSIDE);
}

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

export function isOutsideOfAsides(target: EventTarget | null, aside: Element): boolean {
  // An element that the click itself has removed no longer tells where it was.
  if (!(target instanceof Element) || !target.isConnected) {
    return false;
  }
  const inside = target.closest(INSIDE);
  // Buttons beside the page open only panels beside it, so a click on them is outside of an aside on the page.
  const isForAnother =
    inside?.matches('.vyn-aside-trigger') && !inside.closest('main') && aside.closest('main');
  return !inside || Boolean(isForAnother);
}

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
  // An element that the click itself has removed can't tell any more where it was.
  if (!(target instanceof Element) || !target.isConnected) {
    return false;
  }
  const inside = target.closest(INSIDE);
  // The buttons beside the page open nothing that lies in it.
  const isForAnother =
    inside?.matches('.vyn-aside-trigger') && !inside.closest('main') && aside.closest('main');
  return !inside || Boolean(isForAnother);
}

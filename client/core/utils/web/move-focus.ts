/**
 * Gives `target` the focus that something in `area` has, or had before it went away: then the page or the panel around
 * has it. Somebody who has gone on elsewhere meanwhile keeps the focus there.
 */
export function moveFocus(area: HTMLElement, target: HTMLElement | null | undefined = area): void {
  const { activeElement, body } = area.ownerDocument;
  // What is disabled loses the focus with the next frame.
  const focused = activeElement?.matches(':disabled') ? body : activeElement;
  if (focused?.contains(area) || area.contains(focused)) {
    target?.focus();
  }
}

/**
 * Gives `target` the focus that something in `area` has, or had before it went away. Somebody who has gone on elsewhere
 * meanwhile keeps the focus there.
 */
export function moveFocus(area: HTMLElement, target: HTMLElement | undefined = area): void {
  const { activeElement, body } = area.ownerDocument;
  if (activeElement === body || area.contains(activeElement)) {
    target?.focus();
  }
}

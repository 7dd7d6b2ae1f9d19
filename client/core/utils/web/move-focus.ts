/**
 * Gives `target` the focus that something in `area` has, or had before it went away. Whoever has gone on elsewhere while
 * the service took its time keeps theirs.
 */
export function moveFocus(area: HTMLElement, target: HTMLElement | undefined = area): void {
  const { activeElement, body } = area.ownerDocument;
  if (activeElement === body || area.contains(activeElement)) {
    target?.focus();
  }
}

/**
 * Gives `target` the focus that something in `area` has, or had before it went away: then the page or the panel around
 * has it. Somebody who has gone on elsewhere meanwhile keeps the focus there.
 */
export function moveFocus(area: HTMLElement, target: HTMLElement | null | undefined = area): void {
  const { activeElement } = area.ownerDocument;
  if (activeElement?.contains(area) || area.contains(activeElement)) {
    target?.focus();
  }
}

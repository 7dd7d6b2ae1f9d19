import type { CdkVirtualScrollViewport } from '@angular/cdk/scrolling';

/**
 * Scrolls a virtual list of equally high rows just far enough to show one of them. `inset` is the room above
 * the first row that scrolls with the rows.
 */
export function scrollRowIntoView(
  viewport: CdkVirtualScrollViewport,
  index: number,
  rowHeight: number,
  inset = 0,
): void {
  const top = index * rowHeight;
  const bottom = top + rowHeight + inset;
  const height = viewport.getViewportSize();
  const offset = viewport.measureScrollOffset();
  if (top < offset) {
    viewport.scrollToOffset(top);
  } else if (bottom > offset + height) {
    viewport.scrollToOffset(bottom - height);
  }
}

import { Injector, afterNextRender, effect, inject, untracked } from '@angular/core';

/**
 * Keeps the middle of a scrolled element's visible content in place when `scale` changes. A column stays at its top, also
 * while it has no content yet. Call it in a constructor.
 */
export function keepPlace(element: () => HTMLElement, scale: () => number, isColumn = false): void {
  const injector = inject(Injector);
  effect(() => {
    scale();
    const view = untracked(element);
    const { scrollLeft, scrollTop, clientWidth, clientHeight, scrollWidth, scrollHeight } = view;
    // At the top of a document the first line stays visible instead.
    const isAtTop = scrollTop === 0 && (isColumn || scrollHeight > clientHeight);
    const x = (scrollLeft + clientWidth / 2) / scrollWidth;
    const y = (scrollTop + clientHeight / 2) / scrollHeight;
    const scroll = () =>
      view.scrollTo(
        x * view.scrollWidth - clientWidth / 2,
        isAtTop ? 0 : y * view.scrollHeight - clientHeight / 2,
      );
    afterNextRender({ write: scroll }, { injector });
  });
}

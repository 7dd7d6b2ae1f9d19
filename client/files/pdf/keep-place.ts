import { Injector, afterNextRender, effect, inject, untracked } from '@angular/core';

/** What is in the middle of an element's view stays there while its content grows or shrinks. For constructors. */
export function keepPlace(element: () => HTMLElement, scale: () => number): void {
  const injector = inject(Injector);
  effect(() => {
    scale();
    const view = untracked(element);
    const { scrollLeft, scrollTop, clientWidth, clientHeight, scrollWidth, scrollHeight } = view;
    // Who reads from the top goes on there.
    const isAtTop = scrollTop === 0 && scrollHeight > clientHeight;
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

import { DestroyRef, Signal, afterNextRender, computed, inject, signal } from '@angular/core';

import { PerfLogger } from '@client/core/logging/perf-logger';

import { scrollRootOf } from './row-visibility';

/** While a panel moves or somebody drags the window, the size changes with every frame. */
const REST_MS = 150;

export interface ViewSize {
  /** It includes the scroll bar, which lies in the messages' margin. */
  readonly width: Signal<number>;
  readonly height: Signal<number>;
}

/**
 * The size of the box in which a message list scrolls, as soon as it rests; 0 until it is drawn. Create it in a
 * field: it uses `inject`.
 */
export function viewSize(list: HTMLElement): ViewSize {
  const perf = inject(PerfLogger);
  const size = signal({ width: 0, height: 0 });
  let timer = 0;
  const observer = new ResizeObserver(() => {
    clearTimeout(timer);
    // A frame can take longer than the wait: only the next one shows whether the size rests.
    timer = window.setTimeout(
      () => requestAnimationFrame(() => perf.track('[MessageList] resizeObserver cb', measure)),
      size().width > 0 ? REST_MS : 0,
    );
  });
  const measure = () => {
    const { offsetWidth: width, offsetHeight: height } = scrollRootOf(list);
    size.set({ width, height });
  };
  afterNextRender(() => {
    measure();
    observer.observe(scrollRootOf(list));
  });
  inject(DestroyRef).onDestroy(() => {
    observer.disconnect();
    clearTimeout(timer);
  });
  return { width: computed(() => size().width), height: computed(() => size().height) };
}

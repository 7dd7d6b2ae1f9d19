import { DestroyRef, Signal, afterNextRender, computed, inject, signal } from '@angular/core';

import { PerfLogger } from '@client/core/logging/perf-logger';

import { scrollRootOf } from './row-visibility';

export interface ViewSize {
  /** It includes the scroll bar, which lies in the messages' margin. */
  readonly width: Signal<number>;
  readonly height: Signal<number>;
}

/**
 * The size of the box in which a message list scrolls, 0 until it is drawn. Create it in a field: it uses
 * `inject`.
 */
export function viewSize(list: HTMLElement): ViewSize {
  const perf = inject(PerfLogger);
  const size = signal({ width: 0, height: 0 });
  let frame = 0;
  const observer = new ResizeObserver(() => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => perf.track('[MessageList] resizeObserver cb', measure));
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
    cancelAnimationFrame(frame);
  });
  return { width: computed(() => size().width), height: computed(() => size().height) };
}

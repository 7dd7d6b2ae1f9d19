import { DestroyRef, Signal, afterNextRender, inject, signal } from '@angular/core';

import { PerfLogger } from '@client/core/logging/perf-logger';

import { scrollRootOf } from './row-visibility';

/**
 * The width of a message list, 0 until it is drawn. It includes the scroll bar, which lies in the messages'
 * margin. Create it in a field: it uses `inject`.
 */
export function listWidth(list: HTMLElement): Signal<number> {
  const perf = inject(PerfLogger);
  const width = signal(0);
  const measure = () => width.set(scrollRootOf(list).offsetWidth);
  afterNextRender(measure);
  let frame = 0;
  const observer = new ResizeObserver(() => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => perf.track('[MessageList] resizeObserver cb', measure));
  });
  observer.observe(list);
  inject(DestroyRef).onDestroy(() => {
    observer.disconnect();
    cancelAnimationFrame(frame);
  });
  return width.asReadonly();
}

import { ElementRef, Signal, effect, signal } from '@angular/core';

export interface Size {
  readonly width: number;
  readonly height: number;
}

const isSameSize = (a: Size | undefined, b: Size | undefined) =>
  a?.width === b?.width && a?.height === b?.height;

/**
 * The size of what an element holds, at most one new value a frame; undefined until it is measured. Create it in a
 * field: it uses `inject`.
 */
export function elementSize(element: Signal<ElementRef<HTMLElement> | undefined>): Signal<Size | undefined> {
  const size = signal<Size | undefined>(undefined, { equal: isSameSize });
  effect((onCleanup) => {
    const target = element()?.nativeElement;
    if (!target) {
      return;
    }
    let frame = 0;
    const observer = new ResizeObserver(([entry]) => {
      cancelAnimationFrame(frame);
      const { width = 0, height = 0 } = entry?.contentRect ?? {};
      frame = requestAnimationFrame(() => target.isConnected && size.set({ width, height }));
    });
    observer.observe(target);
    onCleanup(() => {
      cancelAnimationFrame(frame);
      observer.disconnect();
    });
  });
  return size.asReadonly();
}

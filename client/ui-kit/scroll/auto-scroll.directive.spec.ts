import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AutoScrollDirective } from './auto-scroll.directive';

@Component({ imports: [AutoScrollDirective], template: '<div vynAutoScroll></div>' })
class ListPage {}

it('stays at the bottom while lines wrap anew, until the person scrolls up', () => {
  let resized: () => void = vi.fn();
  vi.stubGlobal(
    'ResizeObserver',
    class {
      readonly observe = vi.fn();
      readonly disconnect = vi.fn();
      constructor(notice: () => void) {
        resized = notice;
      }
    },
  );
  const page = TestBed.createComponent(ListPage);
  page.detectChanges();
  const box = page.nativeElement.firstElementChild as HTMLElement;
  let height = 0;
  Object.defineProperties(box, { scrollHeight: { get: () => height }, clientHeight: { value: 100 } });
  const scrollTo = (top: number) => {
    box.scrollTop = top;
    box.dispatchEvent(new Event('scroll'));
  };
  const grow = (newHeight: number) => {
    height = newHeight;
    // The scroll event of the last movement arrives after the content has grown.
    scrollTo(box.scrollTop);
    resized();
    return box.scrollTop;
  };

  expect(grow(500)).toBe(500);
  expect(grow(800)).toBe(800);
  scrollTo(200);
  expect(grow(900)).toBe(200);
  vi.unstubAllGlobals();
});

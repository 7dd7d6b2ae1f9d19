import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AutoScrollDirective } from './auto-scroll.directive';

@Component({ imports: [AutoScrollDirective], template: '<div vynAutoScroll></div>' })
class ListPage {}

let resized: () => void;
let box: HTMLElement;

beforeEach(() => {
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
  box = page.nativeElement.firstElementChild as HTMLElement;
});
afterEach(() => vi.unstubAllGlobals());

it('stays at the bottom while lines wrap anew, until the person scrolls up', () => {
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
});

it('rests while the only animations are too far from the view to run', () => {
  vi.stubGlobal('AnimationEvent', class {});
  const row = box.appendChild(document.createElement('p'));
  const frames = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(1);
  for (const [isDrawn, framesSoFar] of [
    [false, 0],
    [true, 1],
  ] as const) {
    row.checkVisibility = () => isDrawn;
    row.dispatchEvent(new Event('transitionstart', { bubbles: true }));
    expect(frames).toHaveBeenCalledTimes(framesSoFar);
  }
  frames.mockRestore();
});

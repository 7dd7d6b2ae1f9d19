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
  // Higher than before the list grew, whose own movement hasn't been reported yet.
  scrollTo(600);
  expect(grow(900)).toBe(600);
});

describe('beside animations', () => {
  let style: { repeats: string; timeline: string };
  let frames: number;

  beforeEach(() => {
    frames = 0;
    vi.stubGlobal('AnimationEvent', Event);
    vi.stubGlobal('getComputedStyle', () => ({
      animationIterationCount: style.repeats,
      getPropertyValue: () => style.timeline,
    }));
    vi.stubGlobal('requestAnimationFrame', () => ++frames);
    vi.stubGlobal('cancelAnimationFrame', () => --frames);
  });

  it.each([
    { repeats: '1', timeline: 'auto', waiting: 1 },
    { repeats: 'infinite', timeline: 'auto', waiting: 0 },
    { repeats: '1', timeline: 'view()', waiting: 0 },
  ])('follows only those that end by themselves: %o', ({ waiting, ...its }) => {
    style = its;
    box.dispatchEvent(new Event('animationstart'));
    expect(frames).toBe(waiting);
  });

  it('rests after them, also when the element keeps their end to itself', () => {
    style = { repeats: '1', timeline: 'auto' };
    const row = box.appendChild(document.createElement('p'));
    row.addEventListener('animationend', (event) => event.stopImmediatePropagation());
    row.dispatchEvent(new Event('animationstart', { bubbles: true }));
    row.dispatchEvent(new Event('animationend', { bubbles: true }));
    expect(frames).toBe(0);
  });
});

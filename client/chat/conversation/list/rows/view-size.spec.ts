import { ApplicationRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { PerfLogger } from '@client/core/logging/perf-logger';

import { viewSize } from './view-size';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('follows the width of the list only once it rests', () => {
  vi.useFakeTimers();
  let resized: (() => void) | undefined;
  vi.stubGlobal(
    'ResizeObserver',
    class {
      readonly observe = () => undefined;
      readonly disconnect = () => undefined;
      constructor(notice: () => void) {
        resized = notice;
      }
    },
  );
  let offsetWidth = 918;
  const list = document.createElement('div');
  Object.defineProperty(list, 'offsetWidth', { get: () => offsetWidth });
  const perf = { track: (_: string, work: () => void) => work() };
  TestBed.configureTestingModule({ providers: [{ provide: PerfLogger, useValue: perf }] });
  const { width } = TestBed.runInInjectionContext(() => viewSize(list));
  TestBed.inject(ApplicationRef).tick();
  expect(width()).toBe(918);

  // The left bar makes room in a window that has become narrow.
  for (offsetWidth of [66, 181, 273]) {
    resized?.();
    vi.advanceTimersByTime(100);
    expect(width()).toBe(918);
  }
  vi.advanceTimersByTime(100);
  expect(width()).toBe(273);
});

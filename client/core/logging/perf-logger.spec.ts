import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { LaunchDarklyFacade } from '../flags/launch-darkly.facade';
import { LoggerService } from './logger.service';
import { PerfLogger } from './perf-logger';

it('names the work around a long task while its flag is on', () => {
  const isOn = signal(false);
  const warn = vi.fn();
  let report: ((list: { getEntries(): object[] }) => void) | undefined;
  vi.stubGlobal(
    'PerformanceObserver',
    class {
      observe = () => undefined;
      disconnect = () => (report = undefined);
      constructor(callback: typeof report) {
        report = callback;
      }
    },
  );
  TestBed.configureTestingModule({
    providers: [
      { provide: LaunchDarklyFacade, useValue: { hasFlag: () => isOn } },
      { provide: LoggerService, useValue: { warn } },
    ],
  });
  const perf = TestBed.inject(PerfLogger);
  TestBed.tick();
  expect(report).toBeUndefined();
  expect(perf.track('list', () => 7)).toBe(7);
  expect(() =>
    perf.track('failing', () => {
      throw new Error('broken');
    }),
  ).toThrow('broken');

  isOn.set(true);
  TestBed.tick();
  report?.({ getEntries: () => [{ startTime: performance.now(), duration: 60 }] });
  report?.({ getEntries: () => [{ startTime: performance.now() + 5000, duration: 60 }] });
  const labels = warn.mock.calls.map(([, { nearbyMarks }]) =>
    nearbyMarks.map(({ label }: { label: string }) => label.split(' ')[0]),
  );
  expect(labels).toEqual([['list', 'failing'], []]);

  isOn.set(false);
  TestBed.tick();
  expect(report).toBeUndefined();
  vi.unstubAllGlobals();
});

import { TestBed } from '@angular/core/testing';

import { AuditViewState } from './audit-view-state';

afterEach(() => vi.useRealTimers());

it('shows the last days, also after midnight, but leaves the days alone that somebody has chosen', () => {
  vi.useFakeTimers({ now: new Date(2026, 5, 10, 9) });
  const view = TestBed.inject(AuditViewState);
  const chosen = { startDate: new Date(2026, 5, 1), endDate: new Date(2026, 5, 10) };
  view.filesFilter.update((filter) => ({ ...filter, range: chosen }));
  const days = () =>
    [view.signInsFilter(), view.filesFilter()].map((filter) => {
      const { startDate, endDate } = view.rangeOf(filter);
      return [startDate.getDate(), endDate.getDate()];
    });
  const before = days();
  vi.advanceTimersByTime(24 * 3_600_000);
  expect([before, days()]).toEqual([
    [
      [3, 10],
      [1, 10],
    ],
    [
      [4, 11],
      [1, 10],
    ],
  ]);
});

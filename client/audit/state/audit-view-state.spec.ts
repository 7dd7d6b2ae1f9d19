import { TestBed } from '@angular/core/testing';

import { AuditViewState } from './audit-view-state';

afterEach(() => vi.useRealTimers());

it('shows the days before somebody first looks, and stays with them', () => {
  vi.useFakeTimers({ now: new Date(2026, 5, 1, 9) });
  const view = TestBed.inject(AuditViewState);
  view.reset();
  const days = () =>
    [view.signInsFilter(), view.filesFilter()].map(({ range }) => [
      range.startDate.getDate(),
      range.endDate.getDate(),
    ]);

  vi.setSystemTime(new Date(2026, 5, 10, 9));
  const expected = [
    [3, 10],
    [3, 10],
  ];
  expect(days()).toEqual(expected);
  vi.setSystemTime(new Date(2026, 5, 11, 9));
  expect(days()).toEqual(expected);
});

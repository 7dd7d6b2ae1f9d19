import { TestBed } from '@angular/core/testing';

import { DateUtils } from './date-utils';
import { TodayClock } from './today-clock';
import { groupByHistoryBucket, historyBucket } from './history-buckets';

/** A Wednesday. */
const NOW = new Date(2025, 2, 12, 15, 30);
const at = (text: string) => new Date(text);

describe('DateUtils', () => {
  it.each([
    ['2025-03-12T09:05', 'Today 9:05AM'],
    ['2025-03-12T23:00', 'Today 11:00PM'],
    ['2025-03-11T23:59', 'Yesterday 11:59PM'],
    ['2025-03-10T12:00', '3/10/2025 12:00PM'],
    ['2025-03-13T00:05', 'Tomorrow 12:05AM'],
    ['2025-03-18T08:00', 'Tue 8:00AM'],
    ['2025-03-19T08:00', '3/19/2025 8:00AM'],
  ])('something due at %s is due "%s"', (due, text) => {
    expect(DateUtils.formatRelativeDueDate(at(due), NOW)).toBe(text);
    expect(DateUtils.formatRelativeDueDate(at(due), NOW, false)).toBe(text.replace(/ \S+$/, ''));
  });

  it.each([
    ['2025-03-12T09:05', '09:05 AM'],
    ['2025-04-12T15:30', '4/12/2025 03:30 PM'],
  ])('a later time at %s reads "%s"', (date, text) => {
    expect(DateUtils.getRelativeFutureDate(at(date), NOW)).toBe(text);
  });

  it.each([
    ['2025-03-12T00:00', 'Today'],
    ['2025-03-11T23:59', 'Yesterday'],
    ['2025-03-03T12:00', 'Monday, March 3rd'],
    ['2025-02-11T12:00', 'Tuesday, February 11th'],
    ['2025-05-22T12:00', 'Thursday, May 22nd'],
    ['2024-03-03T12:00', 'March 3, 2024'],
  ])('the messages of %s stand under "%s"', (date, text) => {
    expect(DateUtils.formatMessageDividerDate(at(date), NOW)).toBe(text);
  });

  it.each([
    ['2025-03-12T10:00:00.000Z', true],
    ['1969-12-31T10:00:00.000Z', false],
    ['+012000-01-01T00:00:00.000Z', false],
    ['soon', false],
  ])('%s is a plausible time: %s', (value, isPlausible) => {
    expect(DateUtils.toPlausibleMs(value) !== undefined).toBe(isPlausible);
  });
});

describe('the history', () => {
  it.each([
    ['2025-03-12T00:00', 'Today'],
    ['2025-03-11T12:00', 'Yesterday'],
    ['2025-03-09T00:00', 'This week'],
    ['2025-03-02T00:00', 'Last week'],
    ['2025-03-01T12:00', 'This month'],
    ['2025-02-01T00:00', 'Last month'],
    ['2025-01-31T12:00', 'January'],
    ['2024-03-12T12:00', 'March 2024'],
  ])('puts %s under "%s"', (date, label) => {
    expect(historyBucket(at(date), NOW).label).toBe(label);
  });

  it('begins its week on Sunday', () => {
    const sunday = new Date(2025, 2, 16, 12);
    expect(historyBucket(at('2025-03-15T12:00'), sunday).key).toBe('Yesterday');
    expect(historyBucket(at('2025-03-14T12:00'), sunday).key).toBe('LastWeek');
  });

  it('keeps the order of its items', () => {
    const items = ['2025-03-11T12:00', '2025-03-12T12:00', '2025-03-11T11:00'];
    const groups = groupByHistoryBucket(items, at, NOW);
    expect(groups.map(({ key, items: dates }) => [key, dates.length])).toEqual([
      ['Yesterday', 2],
      ['Today', 1],
    ]);
  });
});

describe('today', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  it('turns at local midnight, and when a machine wakes up on another day', () => {
    vi.setSystemTime(new Date(2026, 0, 1, 23, 59));
    const clock = TestBed.inject(TodayClock);
    const label = () => DateUtils.formatMessageDividerDate(new Date(2026, 0, 1, 12), clock.today());
    expect(label()).toBe('Today');
    vi.advanceTimersByTime(61_000);
    expect(label()).toBe('Yesterday');

    vi.setSystemTime(new Date(2026, 0, 3, 8));
    document.dispatchEvent(new Event('visibilitychange'));
    expect(label()).toBe('Thursday, January 1st');
    expect(clock.duenessTick()).toBe(1);
  });
});

import { dueDateOf, isSameDueDate } from './due-date';

const day = new Date(2027, 2, 14, 10, 30, 5, 7);

it('takes a day without a time as its last moment, in the zone of the person', () => {
  const due = dueDateOf(day, null);
  expect(due.dueDateTime).toBe(new Date(2027, 2, 14, 23, 59, 59, 999).toISOString());
  expect(due.dueDateIncludesTime).toBe(false);
});

it('finds no change in a date that was only looked at', () => {
  const due = { dueDateTime: day.toISOString(), dueDateIncludesTime: true };
  expect(isSameDueDate(dueDateOf(day, { hours: 10, minutes: 30, seconds: 5 }), due)).toBe(true);
  expect(isSameDueDate(dueDateOf(null, null), {})).toBe(true);
  expect(isSameDueDate(dueDateOf(null, null), due)).toBe(false);
});

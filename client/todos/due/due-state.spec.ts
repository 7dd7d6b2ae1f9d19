import { DUE_SOON_MS } from '@common/todos/due-soon';

import { getTodoDueState } from './due-state';

it.each([
  [-1, 'PastDue'],
  [0, 'DueSoon'],
  [DUE_SOON_MS, 'DueSoon'],
  [DUE_SOON_MS + 1, undefined],
])('calls a task that is due in %i ms %s', (ms, state) => {
  const now = new Date(2027, 0, 4, 9);
  const task = { dueDateTime: new Date(now.getTime() + ms).toISOString() };
  expect(getTodoDueState(task, now)).toBe(state);
  expect(getTodoDueState({ ...task, completedDateTime: now.toISOString() }, now)).toBeUndefined();
});

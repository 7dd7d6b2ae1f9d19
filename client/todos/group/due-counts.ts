import { Todo } from '@common/protocol/todo-records';

import { getTodoDueState } from '../due/due-state';

export interface DueCount {
  readonly count: number;
  readonly state: 'PastDue' | 'DueSoon' | undefined;
  readonly phrase: string;
}

/** Counts the open tasks by urgency, the most urgent last. Counts of 0 are left out. */
export function dueCountsOf(todos: readonly Todo[], now: Date): readonly DueCount[] {
  const states = todos
    .flatMap(({ tasks }) => tasks)
    .filter((task) => !task.completedDateTime)
    .map((task) => getTodoDueState(task, now));
  const count = (state: DueCount['state'], words: string): DueCount => {
    const number = states.filter((other) => other === state).length;
    return { count: number, state, phrase: `${number} ${words}` };
  };
  return [count(undefined, 'not due yet'), count('DueSoon', 'due soon'), count('PastDue', 'past due')].filter(
    ({ count: number }) => number > 0,
  );
}

import { Todo, TodoPosition } from '@common/protocol/todo-records';

/** The place of a dropped to-do: behind the nearest of those above it that are still among the others. */
export function positionBelow(above: readonly string[], others: readonly Pick<Todo, 'id'>[]): TodoPosition {
  const before = above.findLast((id) => others.some((other) => other.id === id));
  if (before === undefined) {
    return { anchor: 'First' };
  }
  return before === others.at(-1)?.id ? { anchor: 'Last' } : { after: before };
}

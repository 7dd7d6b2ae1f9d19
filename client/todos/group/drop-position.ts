import { Todo, TodoPosition } from '@client/core/records/todo-records';

type Todos = readonly Pick<Todo, 'id'>[];

const behind = (todo: Todos[number] | undefined): TodoPosition | undefined => todo && { after: todo.id };

/** The new place of a to-do within its list, which is given as it was before; nothing if it stays where it is. */
export function positionInList(todos: Todos, from: number, to: number): TodoPosition | undefined {
  if (from === to) {
    return undefined;
  }
  if (to === 0) {
    return { anchor: 'First' };
  }
  return to >= todos.length - 1 ? { anchor: 'Last' } : behind(todos[to < from ? to - 1 : to]);
}

/** The place of a to-do that comes from another group. */
export function positionInOtherList(todos: Todos, to: number): TodoPosition | undefined {
  if (to === 0 || !todos.length) {
    return { anchor: 'First' };
  }
  return to >= todos.length ? { anchor: 'Last' } : behind(todos[to - 1]);
}

/*
 * Reads to-dos together with their tasks, works out where one is placed in its group, and keeps
 * its completion in line with its tasks. Reads end in toTodos, which joins rows and tasks into
 * protocol objects. orderAt returns a number that the caller has to store, though it may renumber
 * the group first. settle compares the stored tasks with the state the caller read earlier, and
 * passes a change on to the group.
 */
import type { Todo, TodoPosition, TodoSource, TodoStatus, TodoTask } from '@common/protocol/todo-records';
import { DISPLAY_ORDER_STEP, orderBetween } from '@common/todos/display-order';

import { tellFrom } from '../accounts/sessions/reach';
import { Database } from '../core/database';
import { badRequest, found } from '../core/http-error';
import { Work, tellPersons } from '../core/work';
import { completeGroupIfDone, openGroup } from './todo-groups';

interface TodoRow {
  readonly id: string;
  readonly group_id: string;
  readonly source: string;
  readonly display_order: number;
  readonly is_complete: number;
}

interface TaskRow {
  readonly id: string;
  readonly todo_id: string;
  readonly text: string;
  readonly display_order: number;
  readonly priority: TodoTask['priority'] | null;
  readonly due_at: string | null;
  readonly due_has_time: number | null;
  readonly created_at: string;
  readonly completed_at: string | null;
}

/**
 * Empty columns leave their key out instead of sending null, and due_has_time matters only beside
 * a due date.
 */
const toTask = (row: TaskRow): TodoTask => ({
  id: row.id,
  todoId: row.todo_id,
  text: row.text,
  displayOrder: row.display_order,
  createdDateTime: row.created_at,
  ...(row.priority && { priority: row.priority }),
  ...(row.due_at && { dueDateTime: row.due_at, dueDateIncludesTime: row.due_has_time === 1 }),
  ...(row.completed_at && { completedDateTime: row.completed_at }),
});

function toTodos(db: Database, rows: readonly TodoRow[]): readonly Todo[] {
  // One query fetches the tasks of all rows, and json_each lets a single parameter carry any
  // number of ids.
  const tasks = db.all<TaskRow>(
    `SELECT * FROM todo_tasks WHERE todo_id IN (SELECT value FROM json_each(?)) ORDER BY display_order, rowid`,
    JSON.stringify(rows.map(({ id }) => id)),
  );
  const byTodo = Map.groupBy(tasks, ({ todo_id }) => todo_id);
  // Follows the order of the rows, not of the tasks. The source is spread first, so the columns
  // win over keys of the same name.
  return rows.map((row) => ({
    ...(JSON.parse(row.source) as TodoSource),
    id: row.id,
    parentGroupId: row.group_id,
    isComplete: row.is_complete === 1,
    displayOrder: row.display_order,
    tasks: (byTodo.get(row.id) ?? []).map(toTask),
  }));
}

interface TodoList {
  readonly groupId: string;
  readonly status: TodoStatus;
  /** Only to-dos that were made in these orgs. */
  readonly orgIds: readonly string[];
}

/** The to-dos that were made in the orgs of a parameter, which is a list as JSON. */
export const MADE_IN = `source ->> 'orgId' IN (SELECT value FROM json_each(?))`;

export function pageOf(
  db: Database,
  { groupId, status, orgIds }: TodoList,
  top: number,
  skip: number,
): { readonly todos: readonly Todo[]; readonly total: number } {
  // Shared by both queries, so the order has to match the placeholders in the clause below.
  const values = [groupId, Number(status === 'Completed'), JSON.stringify(orgIds)];
  const where = `FROM todos WHERE group_id = ? AND is_complete = ? AND ${MADE_IN}`;
  const rows = db.all<TodoRow>(
    `SELECT * ${where} ORDER BY display_order, id LIMIT ? OFFSET ?`,
    ...values,
    top,
    skip,
  );
  const { total = 0 } = db.get<{ total: number }>(`SELECT count(*) AS total ${where}`, ...values) ?? {};
  return { todos: toTodos(db, rows), total };
}

/** The to-do, if it lies in this group; 404 for all others. */
export function todoIn(db: Database, groupId: string, id: string): Todo {
  const row = db.get<TodoRow>('SELECT * FROM todos WHERE id = ? AND group_id = ?', id, groupId);
  // found comes first, so a missing row ends in 404 before anything is parsed.
  const [todo] = toTodos(db, [found(row, 'There is no such to-do.')]);
  return found(todo);
}

/** The display order for a place in a group. If neighbours leave no room, the whole group is numbered anew. */
export function orderAt(work: Work, personId: string, groupId: string, position: TodoPosition): number {
  const { db } = work.context;
  const todos = db.all<{ id: string; order: number }>(
    'SELECT id, display_order AS "order" FROM todos WHERE group_id = ? ORDER BY display_order, id',
    groupId,
  );
  // The number of to-dos ahead of the place: following the third gives 3. An unknown id gives -1 +
  // 1 = 0, which no found id can give, so 0 marks the error below.
  const index =
    'after' in position
      ? todos.findIndex(({ id }) => id === position.after) + 1
      : position.anchor === 'First'
        ? 0
        : todos.length;
  if ('after' in position && index === 0) {
    throw badRequest('The to-do to follow is not in this group.');
  }
  // At either end of the group one neighbour is undefined, and in an empty group both are.
  const [before, next] = [todos[index - 1]?.order, todos[index]?.order];
  const order = orderBetween(before, next);
  // A result equal to a neighbour means that no number was left between them.
  if (order !== before && order !== next) {
    return order;
  }
  // Spreads the group out to one step, two steps and so on, keeping its order.
  todos.forEach(({ id }, at) =>
    db.run('UPDATE todos SET display_order = ? WHERE id = ?', (at + 1) * DISPLAY_ORDER_STEP, id),
  );
  tellPersons(work, [personId], { type: 'TodosRebalanced', parentGroupId: groupId });
  // For index 2 the neighbours now stand at 2 and 3 steps, so 2.5 steps lies between them. Index 0
  // gives half a step, before the first.
  return (index + 0.5) * DISPLAY_ORDER_STEP;
}

/**
 * Call this after a change of a to-do's tasks: it is complete when all of them are, and that may complete or
 * open its group.
 */
export function settle(work: Work, personId: string, { id, orgId, parentGroupId, isComplete }: Todo): void {
  const { db } = work.context;
  // Reads the tasks afresh, as those in the argument may date from before the change; its
  // isComplete serves as the old state.
  const { tasks } = todoIn(db, parentGroupId, id);
  // A to-do without tasks does not count as done, although every() would hold for it.
  const isDone = tasks.length > 0 && tasks.every(({ completedDateTime }) => completedDateTime);
  if (isDone !== isComplete) {
    // Has to precede completeGroupIfDone, which looks for open to-dos in the group and would
    // otherwise still find this one.
    db.run('UPDATE todos SET is_complete = ? WHERE id = ?', Number(isDone), id);
    tellFrom(work, orgId, [personId], { type: 'TodoUpdated', todoId: id });
    if (isDone) {
      completeGroupIfDone(work, personId, parentGroupId);
    } else {
      openGroup(work, personId, parentGroupId);
    }
  }
}

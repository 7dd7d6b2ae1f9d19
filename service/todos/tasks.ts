import { randomUUID } from 'node:crypto';

import type { NewTodoTask, Todo, TodoTask } from '@common/protocol/todo-records';
import { DISPLAY_ORDER_STEP } from '@common/todos/display-order';
import { DUE_SOON_MS } from '@common/todos/due-soon';

import { Database } from '../core/database';
import { badRequest, found } from '../core/http-error';

/** The next reminder of a task that is due at this time: hours before it, and at the time itself. */
export function nextReminder(dueAt: string | null | undefined, now = Date.now()): string | null {
  const due = dueAt ? Date.parse(dueAt) : 0;
  const next = [due - DUE_SOON_MS, due].find((time) => time > now);
  return next === undefined ? null : new Date(next).toISOString();
}

export const taskIn = ({ tasks }: Todo, id: string): TodoTask =>
  found(
    tasks.find((task) => task.id === id),
    'There is no such task.',
  );

/** Without a display order the new task comes last. */
export function insertTask(db: Database, todoId: string, task: NewTodoTask): string {
  const id = randomUUID();
  const { last } =
    db.get<{ last: number | null }>(
      'SELECT max(display_order) AS last FROM todo_tasks WHERE todo_id = ?',
      todoId,
    ) ?? {};
  db.run(
    `INSERT INTO todo_tasks (id, todo_id, text, display_order, priority, due_at, due_has_time, created_at, remind_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    id,
    todoId,
    task.text,
    task.displayOrder ?? (last ?? 0) + DISPLAY_ORDER_STEP,
    task.priority ?? null,
    task.dueDateTime ?? null,
    Number(task.dueDateIncludesTime ?? false),
    new Date().toISOString(),
    nextReminder(task.dueDateTime),
  );
  return id;
}

/** Stores the fields of a task that can change. A new date reminds anew. */
export function saveTask(db: Database, task: TodoTask): void {
  db.run(
    `UPDATE todo_tasks SET text = ?, priority = ?, due_at = ?, due_has_time = ?, completed_at = ?, remind_at = ?
     WHERE id = ?`,
    task.text,
    task.priority ?? null,
    task.dueDateTime ?? null,
    Number(task.dueDateIncludesTime ?? false),
    task.completedDateTime ?? null,
    nextReminder(task.dueDateTime),
    task.id,
  );
}

/** Puts tasks of a to-do in this order. Those that another window has added meanwhile follow. */
export function orderTasks(db: Database, { tasks }: Todo, ids: readonly string[]): void {
  const known = tasks.map(({ id }) => id);
  if (new Set(ids).size < ids.length || ids.some((id) => !known.includes(id))) {
    throw badRequest('The order names other tasks than those of the to-do.');
  }
  [...ids, ...known.filter((id) => !ids.includes(id))].forEach((id, index) =>
    db.run('UPDATE todo_tasks SET display_order = ? WHERE id = ?', (index + 1) * DISPLAY_ORDER_STEP, id),
  );
}

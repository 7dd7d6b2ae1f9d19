import type { TodoTask } from '@common/protocol/todo-records';

import { tellFrom } from '../accounts/sessions/reach';
import { normalizedTime } from '../chat/clock';
import { Call, Endpoints } from '../core/endpoints';
import { isFlag, isIdList, isOneOf, isText, readFields, required, requiredField } from '../core/fields';
import { badRequest, found } from '../core/http-error';
import { insertTask, orderTasks, saveTask, taskIn } from './tasks';
import { isTodoText } from './todo-fields';
import { ownTodo, todoFor } from './todo-routes';
import { settle, todoIn } from './todos';

const TASKS = '/:groupId/todos/:todoId/tasks';
const TASK = `${TASKS}/:taskId` as const;

const isNumber = (value: unknown): value is number => Number.isFinite(value);

const FIELDS = {
  priority: isOneOf('Low', 'Medium', 'High'),
  dueDateTime: isText,
  dueDateIncludesTime: isFlag,
};

type TaskCall = Call<'groupId' | 'todoId' | 'taskId'>;

/** The tasks of a to-do. */
export function taskRoutes(on: Endpoints): void {
  on.get(TASKS, (call) => ownTodo(call).tasks);

  on.create(TASKS, (call) => {
    const todo = ownTodo(call);
    const { text, ...fields } = readFields(call.body, {
      ...FIELDS,
      text: isTodoText,
      displayOrder: isNumber,
    });
    const task = { ...fields, text: required(text, 'text'), dueDateTime: dateOf(fields.dueDateTime) };
    const id = insertTask(call.context.db, todo.id, task);
    tellFrom(call, todo.orgId, [call.caller.personId], { type: 'TodoTaskCreated', todoId: todo.id });
    settle(call, call.caller.personId, todo);
    return id;
  });

  on.patch(TASK, (call) => {
    const { clearPriority, clearDueDateTime, ...fields } = readFields(call.body, {
      ...FIELDS,
      text: isTodoText,
      clearPriority: isFlag,
      clearDueDateTime: isFlag,
    });
    change(call, 'TodoTaskUpdated', {
      ...fields,
      ...(fields.dueDateTime !== undefined && { dueDateTime: dateOf(fields.dueDateTime) }),
      ...(clearPriority && { priority: undefined }),
      ...(clearDueDateTime && { dueDateTime: undefined, dueDateIncludesTime: undefined }),
    });
  });

  on.post(`${TASK}/complete`, (call) =>
    change(call, 'TodoTaskCompleted', { completedDateTime: new Date().toISOString() }),
  );
  on.delete(`${TASK}/complete`, (call) =>
    change(call, 'TodoTaskUncompleted', { completedDateTime: undefined }),
  );

  on.delete(TASK, (call) => {
    const todo = ownTodo(call);
    call.context.db.run('DELETE FROM todo_tasks WHERE id = ?', taskIn(todo, call.params.taskId).id);
    tellFrom(call, todo.orgId, [call.caller.personId], { type: 'TodoTaskDeleted', todoId: todo.id });
    settle(call, call.caller.personId, todo);
  });

  on.post(`${TASKS}/reorder`, (call) => {
    const todo = ownTodo(call);
    orderTasks(call.context.db, todo, requiredField(call.body, 'taskIds', isIdList));
    tellFrom(call, todo.orgId, [call.caller.personId], { type: 'TodoTasksReordered', todoId: todo.id });
  });

  on.post(`${TASK}/move`, moveTask);
}

function change(
  call: TaskCall,
  type: 'TodoTaskUpdated' | 'TodoTaskCompleted' | 'TodoTaskUncompleted',
  fields: Partial<TodoTask>,
): void {
  const todo = ownTodo(call);
  saveTask(call.context.db, { ...taskIn(todo, call.params.taskId), ...fields });
  tellFrom(call, todo.orgId, [call.caller.personId], { type, todoId: todo.id });
  settle(call, call.caller.personId, todo);
}

/** Moves a task of another to-do into the one of the address. A to-do that loses its last task goes. */
function moveTask(call: TaskCall): void {
  const { context, caller, body, params } = call;
  const { db } = context;
  const { personId } = caller;
  const target = ownTodo(call);
  const sourceId = requiredField(body, 'sourceTodoId', isText);
  const { groupId } = found(
    db.get<{ groupId: string }>(
      `SELECT group_id AS groupId FROM todos JOIN todo_groups ON todo_groups.id = group_id
       WHERE todos.id = ? AND person_id = ?`,
      sourceId,
      personId,
    ),
    'There is no such to-do.',
  );
  const source = todoFor(call, groupId, sourceId);
  db.run('UPDATE todo_tasks SET todo_id = ? WHERE id = ?', target.id, taskIn(source, params.taskId).id);
  orderTasks(db, todoIn(db, target.parentGroupId, target.id), requiredField(body, 'taskIds', isIdList));
  if (source.tasks.length === 1 && source.id !== target.id) {
    db.run('DELETE FROM todos WHERE id = ?', source.id);
    tellFrom(call, source.orgId, [personId], { type: 'TodoDeleted', todoId: source.id });
  } else {
    settle(call, personId, source);
  }
  tellFrom(call, target.orgId, [personId], {
    type: 'TodoTaskMoved',
    sourceTodoId: source.id,
    targetTodoId: target.id,
  });
  settle(call, personId, target);
}

function dateOf(text: string | undefined): string | undefined {
  const date = text === undefined ? undefined : normalizedTime(text);
  if (text !== undefined && !date) {
    throw badRequest('The due date is no date.');
  }
  return date;
}

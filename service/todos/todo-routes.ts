import { randomUUID } from 'node:crypto';

import type { NewTodo, Todo, TodoSource } from '@common/protocol/todo-records';

import { orgIdsInReach, reaches, tellFrom } from '../accounts/sessions/reach';
import { Call, Endpoints } from '../core/endpoints';
import { isObject, isOneOf, isText, readFields, required, requiredField } from '../core/fields';
import { badRequest, found } from '../core/http-error';
import { offset, pageSize } from '../core/paging';
import { Work } from '../core/work';
import { insertTask } from './tasks';
import { readPosition } from './todo-fields';
import { openGroup, ownGroup } from './todo-groups';
import { orderAt, pageOf, todoIn } from './todos';

const TODOS = '/:groupId/todos';
const TODO = `${TODOS}/:todoId` as const;

const isObjectList = (value: unknown): value is readonly Record<string, unknown>[] =>
  Array.isArray(value) && value.every(isObject);

/** The to-dos of a group. */
export function todoRoutes(on: Endpoints): void {
  on.get(TODOS, ({ context, caller, params, query, reply }) => {
    const orgIds = orgIdsInReach(context, caller);
    const { id } = ownGroup(context.db, caller.personId, params.groupId);
    // Without a status the list shows pending to-dos.
    const { status = 'Pending' } = readFields(query, { status: isOneOf('Pending', 'Completed') });
    const page = pageOf(
      context.db,
      { groupId: id, status, orgIds },
      pageSize(query['top'] ?? '25'),
      offset(query['skip']),
    );
    // The total counts what matches in the whole group, not just this page, so a client can tell
    // whether more follows.
    reply.header('X-Total-Count', page.total);
    return page.todos;
  });
  on.get(TODO, ownTodo);

  on.create(TODOS, (call) => {
    // Comes before the body is read, so a group of somebody else gives 404 whatever the body
    // holds.
    const { id } = ownGroup(call.context.db, call.caller.personId, call.params.groupId);
    const tasks = requiredField(call.body, 'tasks', isObjectList);
    return insertTodo(call, call.caller.personId, id, {
      ...readSource(call),
      position: readPosition(call.body),
      tasks: tasks.map((task) => ({ text: requiredField(task, 'text', isText) })),
    });
  });

  on.delete(TODO, (call) => {
    // Read before the delete, since the event still needs the org of the to-do.
    const { id, orgId } = ownTodo(call);
    call.context.db.run('DELETE FROM todos WHERE id = ?', id);
    tellFrom(call, orgId, [call.caller.personId], { type: 'TodoDeleted', todoId: id });
  });

  on.post(`${TODO}/reorder`, (call) => {
    const { context, caller, body } = call;
    const { id, orgId, isComplete } = ownTodo(call);
    // The target may differ from the group in the address, so it has to pass the ownership check
    // as well.
    const groupId = ownGroup(context.db, caller.personId, requiredField(body, 'parentGroupId', isText)).id;
    // Worked out before the update: when the group stays the same, the to-do is still among the
    // neighbours at its old place.
    const order = orderAt(call, caller.personId, groupId, readPosition(body));
    context.db.run('UPDATE todos SET group_id = ?, display_order = ? WHERE id = ?', groupId, order, id);
    tellFrom(call, orgId, [caller.personId], {
      type: 'TodoReordered',
      todoId: id,
      parentGroupId: groupId,
    });
    // A completed to-do can enter a completed group without opening it.
    if (!isComplete) {
      openGroup(call, caller.personId, groupId);
    }
  });
}

/** The to-do of the address; 404 unless it is the caller's. */
export function ownTodo(call: Call<'groupId' | 'todoId'>): Todo {
  const { context, caller, params } = call;
  const { id } = ownGroup(context.db, caller.personId, params.groupId);
  return todoFor(call, id, params.todoId);
}

/** The to-do, if it lies in this group and the session reaches the org in which it was made. */
export function todoFor({ context, caller }: Call, groupId: string, id: string): Todo {
  const todo = todoIn(context.db, groupId, id);
  // A to-do in an org out of reach gets the same answer as one that does not exist.
  return found(reaches(context, caller, todo.orgId) ? todo : undefined, 'There is no such to-do.');
}

export function insertTodo(
  work: Work,
  personId: string,
  groupId: string,
  { position, tasks, ...source }: NewTodo,
): string {
  const { db } = work.context;
  const id = randomUUID();
  // orderAt runs as an argument, hence before the insert, and does not see the new row. It may
  // renumber the group on the way.
  db.run(
    'INSERT INTO todos (id, group_id, source, display_order) VALUES (?, ?, ?, ?)',
    id,
    groupId,
    JSON.stringify(source),
    orderAt(work, personId, groupId, position),
  );
  // The row of the to-do exists by now, so the tasks can refer to it. Those without a display
  // order get one step, two steps and so on, in the order of the list.
  tasks.forEach((task) => insertTask(db, id, task));
  tellFrom(work, source.orgId, [personId], { type: 'TodoCreated', todoId: id, parentGroupId: groupId });
  openGroup(work, personId, groupId);
  return id;
}

/** What the new to-do was made from. The person has to belong to that org. */
function readSource({ context, caller, body }: Call): TodoSource {
  const { type, orgId, ...ids } = readFields(body, {
    type: isOneOf('Plain', 'Message', 'Channel'),
    orgId: isText,
    spaceId: isText,
    channelId: isText,
    messageId: isText,
  });
  const source = { type: required(type, 'type'), orgId: required(orgId, 'orgId') };
  // Having been a member is not enough: a user with a removal time does not count.
  const isMember = context.db.get(
    'SELECT id FROM users WHERE person_id = ? AND org_id = ? AND removed_at IS NULL',
    caller.personId,
    source.orgId,
  );
  if (!isMember || !reaches(context, caller, source.orgId)) {
    throw badRequest('The person is not in this organization.');
  }
  // Ids sent along with a plain to-do are dropped here.
  if (source.type === 'Plain') {
    return source;
  }
  // Both other types need a channel, and a message needs its own id too; spaceId stays optional.
  required(ids.channelId, 'channelId');
  if (source.type === 'Message') {
    required(ids.messageId, 'messageId');
  }
  return { ...source, ...ids };
}

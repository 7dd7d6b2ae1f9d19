import { DISPLAY_ORDER_STEP } from '@common/todos/display-order';
import { DUE_SOON_MS } from '@common/todos/due-soon';

import { orgIdsInReach } from '../accounts/sessions/reach';
import { Call, Endpoints } from '../core/endpoints';
import { isCount, isFlag, isIdList, readFields, requiredField } from '../core/fields';
import { badRequest } from '../core/http-error';
import { tellPersons } from '../core/work';
import { completeGroup, defaultGroupId, groupsOf, insertGroup, ownGroup } from './todo-groups';
import { isTodoText } from './todo-fields';
import { MADE_IN } from './todos';

/** The groups of a person's to-dos, and what concerns all of them. */
export function groupRoutes(on: Endpoints): void {
  on.get('', ({ context, caller }) => groupsOf(context.db, caller));

  on.create('', (call) => {
    const { context, caller, body } = call;
    const groupId = insertGroup(context.db, caller, { text: requiredField(body, 'text', isTodoText) });
    tellPersons(call, [caller.personId], { type: 'TodoGroupCreated', groupId });
    return groupId;
  });

  on.get('/:groupId', ({ context, caller, params }) => ownGroup(context.db, caller.personId, params.groupId));

  on.patch('/:groupId', (call) => {
    const { context, caller, params } = call;
    const { id, text: before } = ownGroup(context.db, caller.personId, params.groupId);
    const { text = before, ...look } = readFields(call.body, {
      text: isTodoText,
      color: isCount,
      isPendingCollapsed: isFlag,
      isCompletedCollapsed: isFlag,
    });
    context.db.run(
      'UPDATE todo_groups SET text = ?, look = json_patch(look, ?) WHERE id = ?',
      text,
      JSON.stringify(look),
      id,
    );
    tellPersons(call, [caller.personId], { type: 'TodoGroupUpdated', groupId: id });
  });

  on.delete('/:groupId', (call) => {
    const { context, caller, query } = call;
    const groupId = closableGroup(call);
    moveToDefault(call, groupId, query['cascade'] === 'true' ? 'out of reach' : 'all');
    context.db.run('DELETE FROM todo_groups WHERE id = ?', groupId);
    tellPersons(call, [caller.personId], { type: 'TodoGroupDeleted', groupId });
  });

  on.post('/:groupId/complete', (call) => {
    const groupId = closableGroup(call);
    moveToDefault(call, groupId, 'out of reach');
    completeGroup(call, call.caller.personId, groupId);
  });

  on.post('/reorder', (call) => {
    const { context, caller, body } = call;
    const ids = requiredField(body, 'groupIds', isIdList);
    const known = groupsOf(context.db, caller).map(({ id }) => id);
    if (new Set(ids).size < ids.length || ids.some((id) => !known.includes(id))) {
      throw badRequest('The order names other groups than the person has.');
    }
    [...ids, ...known.filter((id) => !ids.includes(id))].forEach((id, index) =>
      context.db.run(
        'UPDATE todo_groups SET display_order = ? WHERE id = ?',
        (index + 1) * DISPLAY_ORDER_STEP,
        id,
      ),
    );
    tellPersons(call, [caller.personId], { type: 'TodoGroupsReordered' });
  });

  on.get('/todos/counts', ({ context, caller }) => {
    const now = Date.now();
    return context.db.get(
      `SELECT count(*) FILTER (WHERE due_at < ?1) AS pastDue, count(*) FILTER (WHERE due_at >= ?1) AS dueSoon
       FROM todo_tasks JOIN todos ON todos.id = todo_id JOIN todo_groups ON todo_groups.id = group_id
       WHERE person_id = ?2 AND todo_tasks.completed_at IS NULL AND due_at <= ?3
         AND source ->> 'orgId' IN (SELECT value FROM json_each(?4))`,
      new Date(now).toISOString(),
      caller.personId,
      new Date(now + DUE_SOON_MS).toISOString(),
      JSON.stringify(orgIdsInReach(context, caller)),
    );
  });

  on.delete('/todos/completed', (call) => {
    const { db } = call.context;
    const { personId } = call.caller;
    const orgIds = JSON.stringify(orgIdsInReach(call.context, call.caller));
    const groups = groupsOf(db, call.caller);
    for (const { id, isCompleted } of groups) {
      if (isCompleted) {
        moveToDefault(call, id, 'out of reach');
        db.run('DELETE FROM todo_groups WHERE id = ?', id);
        tellPersons(call, [personId], { type: 'TodoGroupDeleted', groupId: id });
      } else if (db.run(`DELETE FROM todos WHERE group_id = ? AND is_complete AND ${MADE_IN}`, id, orgIds)) {
        tellPersons(call, [personId], { type: 'TodosRebalanced', parentGroupId: id });
      }
    }
  });
}

/** The group of the address, unless it is the default one, which always stays. */
function closableGroup({ context, caller, params }: Call<'groupId'>): string {
  const { id, isDefault } = ownGroup(context.db, caller.personId, params.groupId);
  if (isDefault) {
    throw badRequest('The default group always stays open.');
  }
  return id;
}

/**
 * Puts to-dos of a group before those of the default one: all, or those that the session doesn't reach, so that what
 * happens to the group leaves them alone.
 */
function moveToDefault(call: Call, groupId: string, which: 'all' | 'out of reach'): void {
  const { context, caller } = call;
  const todos = context.db.all<{ id: string }>(
    `SELECT id FROM todos WHERE group_id = ? AND NOT ${MADE_IN} ORDER BY display_order DESC`,
    groupId,
    JSON.stringify(which === 'all' ? [] : orgIdsInReach(context, caller)),
  );
  if (todos.length === 0) {
    return;
  }
  const home = defaultGroupId(context.db, caller);
  const { first } =
    context.db.get<{ first: number | null }>(
      'SELECT min(display_order) AS first FROM todos WHERE group_id = ?',
      home,
    ) ?? {};
  todos.forEach(({ id }, index) =>
    context.db.run(
      'UPDATE todos SET group_id = ?, display_order = ? WHERE id = ?',
      home,
      (first ?? 0) - (index + 1) * DISPLAY_ORDER_STEP,
      id,
    ),
  );
  tellPersons(call, [caller.personId], { type: 'TodosRebalanced', parentGroupId: home });
}

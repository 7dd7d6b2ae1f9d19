/*
 * Keeps the groups that hold a person's to-dos: reads them, adds them and switches them between
 * open and completed. Rows leave as protocol objects through toGroup, and ownGroup ties a
 * requested id to its person. openGroup and completeGroup look at the group id alone, so a caller
 * has to know by then whose group it is. After a to-do is finished, completeGroupIfDone decides
 * whether the group follows and leaves the writing to completeGroup.
 */
import { randomUUID } from 'node:crypto';

import type { PersonSettings } from '@common/protocol/people-records';
import type { TodoGroup } from '@common/protocol/todo-records';
import { DISPLAY_ORDER_STEP } from '@common/todos/display-order';

import { Caller } from '../accounts/caller';
import { Database } from '../core/database';
import { found } from '../core/http-error';
import { Work, tellPersons } from '../core/work';

interface GroupRow {
  readonly id: string;
  readonly text: string;
  readonly display_order: number;
  readonly is_default: number;
  readonly created_at: string;
  readonly created_by: string;
  readonly completed_at: string | null;
  /**
   * Holds JSON that toGroup spreads last, so its fields win over columns of the same name.
   */
  readonly look: string;
}

type Person = Pick<Caller, 'personId' | 'userId'>;

const toGroup = (row: GroupRow): TodoGroup => ({
  id: row.id,
  text: row.text,
  displayOrder: row.display_order,
  createdDateTime: row.created_at,
  createdByUserId: row.created_by,
  isDefault: row.is_default === 1,
  isCompleted: row.completed_at !== null,
  ...(row.completed_at && { completedDateTime: row.completed_at }),
  ...(JSON.parse(row.look) as Partial<TodoGroup>),
});

/** The group of each person that takes what has no other. It is made when somebody first needs it. */
export function defaultGroupId(db: Database, person: Person): string {
  const row = db.get<{ id: string }>(
    'SELECT id FROM todo_groups WHERE person_id = ? AND is_default',
    person.personId,
  );
  return row?.id ?? insertGroup(db, person, { text: 'General', isDefault: true });
}

export function groupsOf(db: Database, person: Person): readonly TodoGroup[] {
  // Comes before the query so that a person without groups still finds the default one in the
  // list.
  defaultGroupId(db, person);
  return db
    .all<GroupRow>(
      'SELECT * FROM todo_groups WHERE person_id = ? ORDER BY display_order, id',
      person.personId,
    )
    .map(toGroup);
}

/** The group, if it is the person's own; 404 for all others. */
export function ownGroup(db: Database, personId: string, id: string): TodoGroup {
  const sql = 'SELECT * FROM todo_groups WHERE id = ? AND person_id = ?';
  return toGroup(found(db.get<GroupRow>(sql, id, personId), 'There is no such group.'));
}

/** The new group comes first. */
export function insertGroup(
  db: Database,
  { personId, userId }: Person,
  { text, isDefault = false }: Pick<TodoGroup, 'text'> & Partial<TodoGroup>,
): string {
  const id = randomUUID();
  // The smallest order less one step lies before all others: if that is 0, the new group gets
  // minus one step. Without any groups min() is null and coalesce gives 0; the aggregate yields a
  // row even then, so the insert still happens.
  db.run(
    `INSERT INTO todo_groups (id, person_id, text, is_default, created_at, created_by, display_order)
     SELECT ?1, ?2, ?3, ?4, ?5, ?6, coalesce(min(display_order) - ?7, 0) FROM todo_groups WHERE person_id = ?2`,
    id,
    personId,
    text,
    Number(isDefault),
    new Date().toISOString(),
    userId,
    DISPLAY_ORDER_STEP,
  );
  return id;
}

/** An open to-do opens its group again, or it would show nowhere. */
export function openGroup(work: Work, personId: string, groupId: string): void {
  const { db } = work.context;
  // The condition on completed_at makes this match a completed group only, so opening an open one
  // changes no row.
  if (
    db.run('UPDATE todo_groups SET completed_at = NULL WHERE id = ? AND completed_at IS NOT NULL', groupId)
  ) {
    tellPersons(work, [personId], { type: 'TodoGroupUpdated', groupId });
  }
}

export function completeGroup(work: Work, personId: string, groupId: string): void {
  const { db } = work.context;
  const now = new Date().toISOString();
  // Tasks that were ticked earlier keep their own time; the rest share one moment with the group.
  db.run(
    `UPDATE todo_tasks SET completed_at = ? WHERE completed_at IS NULL
     AND todo_id IN (SELECT id FROM todos WHERE group_id = ?)`,
    now,
    groupId,
  );
  db.run('UPDATE todos SET is_complete = 1 WHERE group_id = ?', groupId);
  db.run('UPDATE todo_groups SET completed_at = ? WHERE id = ?', now, groupId);
  tellPersons(work, [personId], { type: 'TodoGroupCompleted', groupId });
}

/** The last finished to-do completes its group for people who have chosen that. */
export function completeGroupIfDone(work: Work, personId: string, groupId: string): void {
  const { db } = work.context;
  // One open to-do settles the question, hence the limit. The caller must have stored the finished
  // one as complete before this.
  const isOpen = db.get('SELECT id FROM todos WHERE group_id = ? AND NOT is_complete LIMIT 1', groupId);
  const row = db.get<{ settings: string }>('SELECT settings FROM persons WHERE id = ?', personId);
  const { autoCompleteTodoGroups } = JSON.parse(row?.settings ?? '{}') as PersonSettings;
  // Without stored settings the choice is undefined and the group stays open. The default group is
  // left open too.
  if (!isOpen && autoCompleteTodoGroups && !ownGroup(db, personId, groupId).isDefault) {
    completeGroup(work, personId, groupId);
  }
}

import type { TodoReminder } from '@common/protocol/todo-records';

import { globalSettingsOf, isQuiet } from '../chat/notifications/global-settings';
import { tellFrom } from '../accounts/sessions/reach';
import { Alarm } from '../core/alarm';
import { ServiceContext } from '../core/context';
import { ownWork } from '../core/work';
import { nextReminder } from './tasks';

interface DueTask {
  readonly id: string;
  readonly text: string;
  readonly dueAt: string;
  readonly hasTime: number;
  readonly remindAt: string;
  readonly personId: string;
  readonly orgId: string;
  /** The person in the org in which the to-do was made, unless they have left it. */
  readonly userId: string | null;
}

/** Reminds people of their open tasks, hours before they are due and at the time itself. */
export class Reminders extends Alarm {
  constructor(context: ServiceContext) {
    const next = () =>
      context.db.get<DueTask>(
        `SELECT todo_tasks.id, todo_tasks.text, due_at AS dueAt, due_has_time AS hasTime, remind_at AS remindAt,
           todo_groups.person_id AS personId, source ->> 'orgId' AS orgId, users.id AS userId
         FROM todo_tasks JOIN todos ON todos.id = todo_id JOIN todo_groups ON todo_groups.id = group_id
           LEFT JOIN users ON users.person_id = todo_groups.person_id
             AND users.org_id = source ->> 'orgId' AND removed_at IS NULL
         WHERE remind_at IS NOT NULL AND todo_tasks.completed_at IS NULL ORDER BY remind_at LIMIT 1`,
      );
    super(
      () => next()?.remindAt,
      () => {
        const task = next();
        if (task) {
          context.db.run(
            'UPDATE todo_tasks SET remind_at = ? WHERE id = ?',
            nextReminder(task.dueAt),
            task.id,
          );
          tellFrom(ownWork(context), task.orgId, [task.personId], reminderOf(context, task));
        }
      },
    );
    context.events.follow((type) => {
      if (type.startsWith('Todo') && !type.startsWith('TodoTaskDue')) {
        this.wind();
      }
    });
  }
}

function reminderOf(context: ServiceContext, { userId, ...task }: DueTask): TodoReminder {
  const now = new Date();
  const settings = userId ? globalSettingsOf(context, userId) : undefined;
  return {
    type: task.dueAt > now.toISOString() ? 'TodoTaskDueSoon' : 'TodoTaskDue',
    taskId: task.id,
    taskText: task.text,
    dueDateTime: task.dueAt,
    dueDateIncludesTime: task.hasTime === 1,
    isSoundMuted: Boolean(settings && (settings.isSoundMuted || isQuiet(settings, now))),
  };
}

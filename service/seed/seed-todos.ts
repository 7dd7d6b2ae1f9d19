/*
 * Gives each listed person two to-do groups of their own besides the default one, and fills all
 * three. To-dos are plain or point to a channel or message, which are looked up in the seeded
 * chats, so the chats have to be there before. Due times are relative to the moment of seeding.
 */
import type { NewTodo, NewTodoTask, TodoSource } from '@common/protocol/todo-records';

import { Work } from '../core/work';
import { insertTask } from '../todos/tasks';
import { defaultGroupId, insertGroup } from '../todos/todo-groups';
import { insertTodo } from '../todos/todo-routes';

const HOUR_MS = 3_600_000;

/** The texts of a list that is long enough for a second page. */
const RELEASE = [
  ...['Freeze the texts for translation', 'Ask Lea for the new start screen', 'Book the room for the demo'],
  ...[
    'Read the notes of the beta testers',
    'Choose the three pictures for the press',
    'Check the price page',
  ],
  ...['Write the first draft of the release notes', 'Try the import with a big file', 'Thank the testers'],
  ...[
    'Decide what happens to old links',
    'Look at start times on slow machines',
    'Invite support to the demo',
  ],
  ...['Cut the film down to a minute', 'Ask legal about the new footer', 'Test the printer view'],
  ...[
    'Sort the open bugs by who is hit',
    'Plan the week after the release',
    'Update the pictures in the help',
  ],
  ...['Find a name for the night mode', 'Check all mails in plain text', 'Order cake'],
  ...['Walk through sign-up on a phone', 'Ask Mara about the spare servers', 'Write to the ferry crew'],
  ...['Agree on a day for going back', 'Close the old feedback form', 'Update the road map'],
  ...['Say goodbye to the old logo', 'Collect quotes from customers', 'Tidy up the release channel'],
];

/** Gives the people of the demo accounts something to do, some of it today. */
export function seedTodos(work: Work, orgId: string, emails: readonly string[]): void {
  const { db } = work.context;
  for (const email of emails) {
    // Both ids are needed: to-dos belong to the person, while messages name the user as author. An
    // address without a user in this org is skipped.
    const person = db.get<{ userId: string; personId: string }>(
      `SELECT users.id AS userId, person_id AS personId FROM users JOIN persons ON persons.id = person_id
       WHERE org_id = ? AND email = ?`,
      orgId,
      email,
    );
    if (person) {
      // Makes one to-do with a task for each text. The source is spread after the type, so it can
      // turn a plain to-do into one about a message or channel, while an empty source leaves it
      // plain.
      const add = (groupId: string, source: Partial<TodoSource>, ...texts: readonly string[]) => {
        const todo: NewTodo = {
          type: 'Plain',
          orgId,
          ...source,
          position: { anchor: 'Last' },
          tasks: texts.map((text) => ({ text })),
        };
        return insertTodo(work, person.personId, groupId, todo);
      };
      // Each new group comes before the others.
      const offsite = insertGroup(db, person, { text: 'Offsite in Porto' });
      // Inserted second, so it ends up above the offsite group.
      const release = insertGroup(db, person, { text: 'Autumn release' });
      const general = defaultGroupId(db, person);
      // The colours are set afterwards, as the groups are inserted with just a text.
      db.run(`UPDATE todo_groups SET look = '{"color":1}' WHERE id = ?`, release);
      db.run(`UPDATE todo_groups SET look = '{"color":5}' WHERE id = ?`, offsite);

      // Calling `add` without texts gives a to-do with no tasks, and the due task is then inserted
      // into it. This way the due date and priority, which `add` has no room for, are kept.
      dueTasks().forEach((task) => insertTask(db, add(general, {}), task));
      add(general, messageIn(work, orgId, 'autumn-release', person.userId), 'Answer this');
      add(general, { type: 'Channel', ...chatCalled(work, orgId, 'research') }, 'Read what is new here');
      // Makes 30 to-dos with one task each, whereas the next line makes one to-do with three
      // tasks.
      RELEASE.forEach((text) => add(release, {}, text));
      add(offsite, {}, 'Book the train', 'Ask who needs a single room', 'Reserve the long table');
      add(offsite, {}, 'Collect ideas for the second day');
    }
  }
}

/**
 * Computed for each person anew. The first task is 20 hours overdue, the second is due in three
 * hours and the third in just under three days, without a priority.
 */
function dueTasks(): readonly NewTodoTask[] {
  const inHours = (hours: number) => new Date(Date.now() + hours * HOUR_MS).toISOString();
  return [
    { text: 'Send Ben the numbers', dueDateTime: inHours(-20), dueDateIncludesTime: true, priority: 'High' },
    { text: 'Call the printer', dueDateTime: inHours(3), dueDateIncludesTime: true, priority: 'Medium' },
    { text: 'Prepare the talk for the board', dueDateTime: inHours(70), dueDateIncludesTime: true },
  ];
}

/**
 * The columns are renamed to the fields of a to-do's source, so the row can be spread into one. An
 * unknown chat gives an empty object.
 */
const chatCalled = ({ context }: Work, orgId: string, name: string): Partial<TodoSource> =>
  context.db.get<Partial<TodoSource>>(
    `SELECT id AS channelId, space_id AS spaceId FROM chats WHERE org_id = ? AND record ->> 'name' = ?`,
    orgId,
    name,
  ) ?? {};

/** The newest message there that somebody else has written. */
function messageIn(work: Work, orgId: string, name: string, userId: string): Partial<TodoSource> {
  const chat = chatCalled(work, orgId, name);
  const message = work.context.db.get<{ id: string }>(
    'SELECT id FROM messages WHERE chat_id = ? AND author_id <> ? ORDER BY created_at DESC LIMIT 1',
    chat.channelId ?? '',
    userId,
  );
  // Without a message the channel is left out too, so the caller gets a plain to-do instead of a
  // reference that leads nowhere.
  return message ? { type: 'Message', ...chat, messageId: message.id } : {};
}

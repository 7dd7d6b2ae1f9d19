import { Migration } from '../core/database';

export const todoMigrations: readonly Migration[] = [
  {
    name: 'todos',
    sql: `
      CREATE TABLE todo_groups (
        id TEXT PRIMARY KEY,
        person_id TEXT NOT NULL REFERENCES persons (id),
        text TEXT NOT NULL,
        display_order REAL NOT NULL,
        is_default INTEGER NOT NULL DEFAULT 0,
        created_at TEXT NOT NULL,
        created_by TEXT NOT NULL REFERENCES users (id),
        completed_at TEXT,
        -- Colour, and in which lists it is collapsed.
        look TEXT NOT NULL DEFAULT '{}'
      );
      CREATE INDEX todo_groups_by_person ON todo_groups (person_id, display_order);
      CREATE UNIQUE INDEX default_todo_groups ON todo_groups (person_id) WHERE is_default;

      CREATE TABLE todos (
        id TEXT PRIMARY KEY,
        group_id TEXT NOT NULL REFERENCES todo_groups (id) ON DELETE CASCADE,
        -- What it was made from, and in which org.
        source TEXT NOT NULL,
        display_order REAL NOT NULL,
        is_complete INTEGER NOT NULL DEFAULT 0
      );
      CREATE INDEX todos_by_group ON todos (group_id, is_complete, display_order);

      CREATE TABLE todo_tasks (
        id TEXT PRIMARY KEY,
        todo_id TEXT NOT NULL REFERENCES todos (id) ON DELETE CASCADE,
        text TEXT NOT NULL,
        display_order REAL NOT NULL,
        priority TEXT,
        due_at TEXT,
        due_has_time INTEGER,
        created_at TEXT NOT NULL,
        completed_at TEXT,
        -- When the person is next reminded; nothing once they know.
        remind_at TEXT
      );
      CREATE INDEX todo_tasks_by_todo ON todo_tasks (todo_id, display_order);
      CREATE INDEX todo_reminders ON todo_tasks (remind_at) WHERE remind_at IS NOT NULL AND completed_at IS NULL;
    `,
  },
];

import { Migration } from '../core/database';

export const libraryMigrations: readonly Migration[] = [
  {
    name: 'library',
    sql: `
      CREATE TABLE library_folders (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        -- NULL for top-level folders.
        parent_id TEXT REFERENCES library_folders (id) ON DELETE CASCADE,
        name TEXT NOT NULL,
        -- The folder's own rule as JSON. Without one, the rules of the folders above decide alone.
        access TEXT,
        created_by TEXT NOT NULL,
        created_at TEXT NOT NULL,
        modified_by TEXT NOT NULL,
        modified_at TEXT NOT NULL
      );
      CREATE INDEX library_folders_by_org ON library_folders (org_id);
      CREATE INDEX library_folders_by_parent ON library_folders (parent_id);
      CREATE TABLE library_files (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        folder_id TEXT REFERENCES library_folders (id) ON DELETE CASCADE,
        content_id TEXT NOT NULL,
        record TEXT NOT NULL,
        created_by TEXT NOT NULL,
        created_at TEXT NOT NULL,
        modified_by TEXT NOT NULL,
        modified_at TEXT NOT NULL
      );
      CREATE INDEX library_files_by_folder ON library_files (org_id, folder_id);
      CREATE INDEX library_files_below ON library_files (folder_id);
      CREATE TRIGGER forget_library_content AFTER DELETE ON library_files BEGIN
        DELETE FROM contents WHERE id = old.content_id;
      END;
      -- Unfinished uploads. Their content lies under their own id.
      CREATE TABLE library_uploads (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        user_id TEXT NOT NULL,
        started_at TEXT NOT NULL,
        -- The library file that it makes or replaces.
        file_id TEXT NOT NULL,
        record TEXT NOT NULL
      );
      CREATE INDEX library_uploads_by_start ON library_uploads (started_at);
      -- Linked copies: attachments that only name a library file.
      ALTER TABLE chat_files ADD COLUMN library_file_id TEXT;
      CREATE INDEX chat_files_by_library_file ON chat_files (library_file_id) WHERE library_file_id IS NOT NULL;
    `,
  },
];

import { accountMigrations } from './accounts/schema';
import { announcementMigrations } from './announcements/schema';
import { appMigrations } from './apps/schema';
import { auditMigrations } from './audit/schema';
import { callMigrations } from './calls/schema';
import { chatMigrations } from './chat/schema';
import { connectionMigrations } from './connections/schema';
import { Migration } from './core/database';
import { fileMigrations } from './files/schema';
import { groupMigrations } from './groups/schema';
import { libraryMigrations } from './library/schema';
import { orgMigrations } from './orgs/schema';
import { peopleMigrations } from './people/schema';
import { todoMigrations } from './todos/schema';

/** Each resource has its own steps. Add new ones at the end of its list. */
export const migrations: readonly Migration[] = [
  ...accountMigrations,
  ...peopleMigrations,
  ...groupMigrations,
  ...orgMigrations,
  ...connectionMigrations,
  ...chatMigrations,
  ...fileMigrations,
  ...libraryMigrations,
  ...callMigrations,
  ...todoMigrations,
  ...appMigrations,
  ...auditMigrations,
  ...announcementMigrations,
];

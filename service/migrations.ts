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

/**
 * Each resource has its own steps. Each database runs a step once, so a change of the schema is a new one at the end of
 * its resource's list, never a change of what is there. In a new database all steps of one resource run before those of
 * the next: a step may only touch tables of its own resource and of those above it.
 */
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

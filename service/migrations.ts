import { accountMigrations } from './accounts/schema';
import { chatMigrations } from './chat/schema';
import { Migration } from './core/database';
import { groupMigrations } from './groups/schema';
import { orgMigrations } from './orgs/schema';
import { peopleMigrations } from './people/schema';

/** Each resource brings its own steps; new ones go to the end of a resource's list. */
export const migrations: readonly Migration[] = [
  ...accountMigrations,
  ...peopleMigrations,
  ...groupMigrations,
  ...orgMigrations,
  ...chatMigrations,
];

import { existsSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { pathToFileURL } from 'node:url';

/** A file is gone without which the rest of the data folder is of no use. */
export class MissingFile extends Error {
  constructor(readonly file: string) {
    super(`${file} is missing.`);
  }
}

/**
 * Throws before a new key or an empty database takes the place of a lost one. A first start makes the database, then
 * the key, then the orgs: whatever that leaves when it breaks off is no loss.
 */
export function requireWholeFolder(folder: string): void {
  const database = join(folder, 'halvio.sqlite');
  const hasKey = existsSync(join(folder, 'secret-key'));
  const hasData = Boolean(statSync(database, { throwIfNoEntry: false })?.size);
  if (hasKey && !hasData) {
    throw new MissingFile('halvio.sqlite');
  }
  if (!hasKey && hasData && hasOrgs(database)) {
    throw new MissingFile('secret-key');
  }
}

/** Looks without leaving a trace: an ordinary connection takes in what a killed service has left beside the database. */
function hasOrgs(database: string): boolean {
  const address = pathToFileURL(database);
  if (!existsSync(`${database}-wal`)) {
    address.search = 'immutable=1';
  }
  const db = new DatabaseSync(address, { readOnly: true });
  try {
    const finds = (sql: string) => db.prepare(sql).get() !== undefined;
    return finds(`SELECT 1 FROM sqlite_schema WHERE name = 'orgs'`) && finds('SELECT 1 FROM orgs');
  } finally {
    db.close();
    // The service itself never has this one, since it keeps the database to itself.
    rmSync(`${database}-shm`, { force: true });
  }
}

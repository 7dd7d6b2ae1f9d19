import { chmodSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';

import { Database } from './database';

it('says that the disk is full, and writes again when there is room', () => {
  const db = new Database();
  db.migrate([{ name: 'texts', sql: 'CREATE TABLE texts (text TEXT)' }]);
  const write = () =>
    db.transaction(() => db.run('INSERT INTO texts (text) VALUES (?)', 'x'.repeat(100_000)));
  db.get('PRAGMA max_page_count = 1');
  expect(write).toThrow('database or disk is full');
  db.get('PRAGMA max_page_count = 1000000');
  expect(write()).toBe(1);
  expect(db.all('SELECT 1 FROM texts')).toHaveLength(1);
});

it.skipIf(process.platform === 'win32')('keeps its folder from all other users of the machine', () => {
  const folder = mkdtempSync(join(tmpdir(), 'halvio-data-'));
  chmodSync(folder, 0o755);
  new Database(folder).close();
  expect(statSync(folder).mode & 0o777).toBe(0o700);
  rmSync(folder, { recursive: true });
});

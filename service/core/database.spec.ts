import { chmodSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';

import { Database } from './database';

it.skipIf(process.platform === 'win32')('keeps its folder from all other users of the machine', () => {
  const folder = mkdtempSync(join(tmpdir(), 'halvio-data-'));
  chmodSync(folder, 0o755);
  new Database(folder).close();
  expect(statSync(folder).mode & 0o777).toBe(0o700);
  rmSync(folder, { recursive: true });
});

import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';

import { InstanceLock } from './instance-lock';

it('belongs to the first process, but not to one that has only its number', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'halvio-lock-'));
  writeFileSync(join(folder, 'instance.lock'), String(process.pid));
  const first = new InstanceLock(folder);
  const onLaunch = vi.fn();
  expect(first.acquire(onLaunch)).toBe(true);

  await new Promise(setImmediate);
  const second = new InstanceLock(folder);
  expect(second.acquire(vi.fn())).toBe(false);
  await second.tellOwner(['halvio://call/room-1']);
  await vi.waitFor(() => expect(onLaunch.mock.calls).toEqual([[['halvio://call/room-1']]]));
  first.release();
});

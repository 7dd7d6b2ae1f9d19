import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';

it('keeps its data in the home folder of whoever names no other', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'halvio-stand-in-'));
  writeFileSync(join(folder, 'package.json'), '{"name":"halvio"}');
  vi.stubEnv('HOME', folder).stubEnv('USERPROFILE', folder);
  vi.spyOn(process, 'argv', 'get').mockReturnValue(['node', 'electron.cjs', folder]);
  const { app } = await import('./app');
  expect(app.getPath('userData')).toBe(join(folder, '.config/halvio-stand-in'));
});

import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';

import { App } from './app';
import { CommandLine } from './command-line';
import { Desk } from './desk';
import { withoutBrowser } from './windows/without-browser';

it('keeps its data in the home folder of whoever names no other', () => {
  const folder = mkdtempSync(join(tmpdir(), 'halvio-stand-in-'));
  writeFileSync(join(folder, 'package.json'), '{"name":"halvio"}');
  vi.stubEnv('HOME', folder).stubEnv('USERPROFILE', folder);
  const app = new App(new CommandLine(['electron', folder]), new Desk(), withoutBrowser(), vi.fn());
  expect(app.getPath('userData')).toBe(join(folder, '.config/halvio-stand-in'));
});

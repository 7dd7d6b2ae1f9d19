import type { BrowserWindow } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { TaskbarTheme } from './taskbar-theme';

const registry = vi.hoisted(() => ({ light: '0x0', reads: 0 }));

vi.mock('node:child_process', () => ({
  execFile: (_name: string, _values: unknown, done: (error: null, output: object) => void) => {
    registry.reads++;
    done(null, { stdout: `\r\n    SystemUsesLightTheme    REG_DWORD    ${registry.light}\r\n` });
  },
}));

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('follows the taskbar, which may be dark while the apps are light', async () => {
  const onChange = vi.fn();
  const electron = { nativeTheme: { shouldUseDarkColors: false } };
  const theme = new TaskbarTheme(electron as never, { debug: vi.fn() } as never, onChange);
  expect(theme.isTaskbarDark()).toBe(false);
  await vi.advanceTimersByTimeAsync(0);
  expect(onChange).toHaveBeenCalledOnce();
  expect(theme.isTaskbarDark()).toBe(true);
  expect(registry.reads).toBe(1);

  let announce = () => undefined as void;
  const hookWindowMessage = (_message: number, listener: () => void) => (announce = listener);
  theme.followWindow({ hookWindowMessage } as unknown as BrowserWindow);
  announce();
  // Windows announces the change before the registry contains it.
  await vi.advanceTimersByTimeAsync(1000);
  registry.light = '0x00000001';
  await vi.advanceTimersByTimeAsync(5000);
  expect(onChange).toHaveBeenCalledTimes(2);
  expect(theme.isTaskbarDark()).toBe(false);
  expect(registry.reads).toBe(5);
});

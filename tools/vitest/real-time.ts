import { afterAll, vi } from 'vitest';

/** A test that fails may leave its clock behind. */
afterAll(() => {
  vi.useRealTimers();
});

import { afterAll, vi } from 'vitest';

/** These spec files replace modules and the environment: each finds them as new. */
afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  vi.resetModules();
});

import { defineConfig } from 'vitest/config';

/** What `ng test` adds to its own settings. Few threads: each makes its page only once. */
export default defineConfig({
  test: {
    pool: 'threads',
    maxWorkers: '50%',
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 30_000 } },
  },
});

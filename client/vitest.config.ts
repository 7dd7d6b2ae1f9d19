import { defineConfig } from 'vitest/config';

/** What `ng test` adds to its own settings. Threads start faster than processes, and each file has its own. */
export default defineConfig({ test: { pool: 'threads', testTimeout: 30_000, hookTimeout: 60_000 } });

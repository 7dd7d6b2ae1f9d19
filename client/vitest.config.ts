import { defineConfig } from 'vitest/config';

/** What `ng test` adds to its own settings. */
export default defineConfig({ test: { testTimeout: 30_000, hookTimeout: 60_000 } });

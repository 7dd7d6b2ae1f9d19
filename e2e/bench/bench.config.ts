import { defineConfig } from '@playwright/test';

import tests from '../../playwright.config';

export default defineConfig(tests, {
  testDir: '.',
  testMatch: '*.bench.ts',
  timeout: 900_000,
  // One after the other: side by side they would measure each other.
  workers: 1,
  // Only the desktop's tests need one.
  globalSetup: [],
  reporter: 'line',
});

import { defineConfig } from '@playwright/test';

import tests from '../../playwright.config';

export default defineConfig(tests, {
  testDir: '.',
  testMatch: '*.bench.ts',
  timeout: 900_000,
  // One after the other, because parallel runs would slow each other down.
  workers: 1,
  // Builds the desktop app, which isn't needed here.
  globalSetup: [],
  reporter: 'line',
});

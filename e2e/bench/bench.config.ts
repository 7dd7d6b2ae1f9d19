import { defineConfig } from '@playwright/test';

import tests from '../../playwright.config';

const launchOptions = tests.use?.launchOptions;

export default defineConfig(tests, {
  testDir: '.',
  testMatch: '*.bench.ts',
  timeout: 900_000,
  // One after the other, because parallel runs would slow each other down.
  workers: 1,
  // Builds the desktop app, which isn't needed here.
  globalSetup: [],
  reporter: 'line',
  use: {
    // People's browsers optimize the scripts.
    launchOptions: {
      ...launchOptions,
      args: launchOptions?.args?.filter((argument) => !argument.startsWith('--js-flags')),
    },
  },
});

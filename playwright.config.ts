import { defineConfig } from '@playwright/test';

import { findChromium } from './tools/find-chromium.mjs';

export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.spec.ts',
  globalSetup: './e2e/build-desktop.ts',
  fullyParallel: true,
  // A busy machine may starve a page; a fault fails each time.
  retries: 2,
  // Busy machines are slow; what shows in time doesn't wait for these.
  timeout: 90_000,
  expect: { timeout: 15_000 },
  workers: 4,
  reporter: [['list']],
  use: {
    launchOptions: { executablePath: findChromium() },
    trace: 'retain-on-failure',
  },
});

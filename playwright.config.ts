import { defineConfig } from '@playwright/test';

import { findChromium } from './tools/find-chromium.mjs';

export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.spec.ts',
  fullyParallel: true,
  workers: 4,
  reporter: [['list']],
  use: {
    launchOptions: { executablePath: findChromium() },
    trace: 'retain-on-failure',
  },
});

import { defineConfig } from '@playwright/test';

import { findChromium } from './tools/find-chromium.mjs';

const SWITCHED_OFF = [
  // A page that has shown the client before has its scripts compiled, and would do it again while they arrive.
  'ScriptStreaming',
  // The browser takes only the last list, and tests rely on these of Playwright's own.
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'PaintHolding',
  'ThirdPartyStoragePartitioning',
];

/** By how many whole hours noon is ahead of UTC now. */
const ahead = 12 - new Date().getUTCHours();
// It is noon in all tests and the programs that they start, wherever the machine is: what lasts an hour ends today.
process.env['TZ'] = `Etc/GMT${ahead > 0 ? '-' : '+'}${Math.abs(ahead)}`;

export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.spec.ts',
  globalSetup: './e2e/support/build-desktop.ts',
  fullyParallel: true,
  // Long limits for busy machines; a test goes on as soon as what it waits for shows.
  timeout: 180_000,
  expect: { timeout: 60_000 },
  workers: '75%',
  reporter: [['list']],
  use: {
    // Takes a tenth less time. The desktop app's tests keep the motion.
    contextOptions: { reducedMotion: 'reduce' },
    // The small headless browser opens pages twice as fast as the whole one.
    launchOptions: {
      executablePath: findChromium('chromium-headless-shell') ?? findChromium(),
      args: [
        // Calls get a drawn picture and beeps in place of a camera and a microphone.
        '--use-fake-device-for-media-stream=fps=5',
        '--use-fake-ui-for-media-stream',
        // Pages close before it would pay to optimize their scripts.
        '--js-flags=--no-maglev --no-turbofan',
        `--disable-features=${SWITCHED_OFF}`,
      ],
    },
  },
});

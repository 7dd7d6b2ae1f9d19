import { defineConfig } from '@playwright/test';

import tests from '../../playwright.config';
import type { TestOptions } from './fixtures';

/** All pages draw late, and keys come late after their element got the keyboard. One run then shows what a busy machine shows in dozens. */
export default defineConfig<TestOptions>(tests as object, {
  testDir: '..',
  globalSetup: './build-desktop.ts',
  use: { slowness: { pageDelay: 150, keyGap: 120 } },
});

import { accessSync, constants, existsSync } from 'node:fs';
import { createRequire } from 'node:module';
import { delimiter, join } from 'node:path';

/**
 * The names of the programs by Playwright's names for them: the whole browser, and the small one without
 * windows.
 */
const PROGRAMS = {
  chromium: ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'],
  'chromium-headless-shell': ['chromium-headless-shell', 'chrome-headless-shell'],
};

/** The program on the PATH, else the one that Playwright downloaded. */
export function findChromium(kind = 'chromium') {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of PROGRAMS[kind]) {
      const path = join(folder, name);
      try {
        accessSync(path, constants.X_OK);
        return path;
      } catch {
        // not here
      }
    }
  }
  try {
    // Playwright's internal list. Its public interface names only the place of the whole browser.
    const { registry } = createRequire(import.meta.url)('playwright-core/lib/coreBundle').registry;
    const path = registry.findExecutable(kind).executablePath();
    return path && existsSync(path) ? path : undefined;
  } catch {
    return undefined;
  }
}

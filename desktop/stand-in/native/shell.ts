import { spawn } from 'node:child_process';

import type { Chromium } from '../windows/chromium';
import type { Desk } from '../desk';

type Opener = readonly [program: string, ...values: string[]];
const OPENERS: Partial<Record<NodeJS.Platform, Opener>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

/** Opens addresses in the person's own programs, if the app is used by hand. */
export class Shell {
  constructor(
    private readonly desk: Desk,
    private readonly chromium: Chromium,
  ) {}

  async openExternal(url: string): Promise<void> {
    this.desk.openedOutside.push(url);
    if (!this.chromium.isHeadless) {
      // Printed as well, because some machines have no program that opens addresses.
      console.log(`Opens in your browser: ${url}`);
      const [program, ...values] = OPENERS[process.platform] ?? ['xdg-open'];
      spawn(program, [...values, url], { detached: true, stdio: 'ignore' })
        .on('error', () => undefined)
        .unref();
    }
  }
}

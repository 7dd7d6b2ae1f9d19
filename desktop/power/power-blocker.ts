import type { WebContents } from 'electron';

import type { Runtime } from '../host/runtime';

/** Keeps the display awake while a page is in a call, and the page itself at full speed behind other windows. */
export class PowerBlocker {
  private readonly calls = new Map<WebContents, number>();
  private blockerId: number | undefined;

  constructor(private readonly electron: Runtime<'powerSaveBlocker'>) {}

  start(page: WebContents): void {
    if (!this.calls.has(page)) {
      this.followPage(page);
    }
    this.count(page, (this.calls.get(page) ?? 0) + 1);
    this.blockerId ??= this.electron.powerSaveBlocker.start('prevent-display-sleep');
  }

  stop(page: WebContents): void {
    const calls = this.calls.get(page) ?? 0;
    if (calls > 0) {
      this.count(page, calls - 1);
    }
  }

  /** A page that is closed or reloaded can't report the end of its calls any more. */
  private followPage(page: WebContents): void {
    page.on('did-navigate', () => this.count(page, 0));
    page.once('destroyed', () => {
      this.calls.delete(page);
      this.releaseWhenIdle();
    });
  }

  private count(page: WebContents, calls: number): void {
    this.calls.set(page, calls);
    page.setBackgroundThrottling(calls === 0);
    this.releaseWhenIdle();
  }

  private releaseWhenIdle(): void {
    if (this.blockerId !== undefined && [...this.calls.values()].every((calls) => calls === 0)) {
      this.electron.powerSaveBlocker.stop(this.blockerId);
      this.blockerId = undefined;
    }
  }
}

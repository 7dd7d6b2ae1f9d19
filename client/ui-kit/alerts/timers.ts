import { DestroyRef, inject } from '@angular/core';

/** Delays that end with their owner. */
export class Timers {
  private readonly running = new Set<ReturnType<typeof setTimeout>>();

  constructor() {
    inject(DestroyRef).onDestroy(() => this.clear());
  }

  after(ms: number, run: () => void): void {
    const timer = setTimeout(() => {
      this.running.delete(timer);
      run();
    }, ms);
    this.running.add(timer);
  }

  clear(): void {
    this.running.forEach((timer) => clearTimeout(timer));
    this.running.clear();
  }
}

import { DestroyRef, inject } from '@angular/core';

/** Delays that are cancelled when their owner is destroyed. */
export class Timers {
  private readonly running = new Set<ReturnType<typeof setTimeout>>();
  private readonly owner = inject(DestroyRef);

  constructor() {
    this.owner.onDestroy(() => this.clear());
  }

  after(ms: number, run: () => void): void {
    if (this.owner.destroyed) {
      return;
    }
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

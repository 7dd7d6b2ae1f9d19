import { DestroyRef, inject, signal } from '@angular/core';

import { Feedback } from '@client/core/feedback/feedback';

const MARKED_MS = 2000;

/** Copies texts, and marks the newest one for a moment. */
export class Copies {
  private readonly feedback = inject(Feedback);
  private readonly newest = signal<string | undefined>(undefined);
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  isMarked(text: string): boolean {
    return this.newest() === text;
  }

  async copy(text: string): Promise<void> {
    try {
      await navigator.clipboard.writeText(text);
    } catch {
      this.feedback.showError("This couldn't be copied. Select the text and copy it yourself.");
      return;
    }
    this.newest.set(text);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.newest.set(undefined), MARKED_MS);
  }
}

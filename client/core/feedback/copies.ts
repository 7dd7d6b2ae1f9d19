import { DestroyRef, inject, signal } from '@angular/core';

import { LoggerService } from '../logging/logger.service';
import { Feedback } from './feedback';

const MARKED_MS = 2000;

/** Copies texts, and marks the newest one for a moment. Create it in a field: it uses `inject`. */
export class Copies {
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);
  private readonly newest = signal<string | undefined>(undefined);
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly failure = "This couldn't be copied. Select the text and copy it yourself.") {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  isMarked(text: string): boolean {
    return this.newest() === text;
  }

  async copy(text: string): Promise<void> {
    try {
      await navigator.clipboard.writeText(text);
    } catch (error) {
      this.logger.error('[Copies] Failed to copy a text', error);
      this.feedback.showError(this.failure);
      return;
    }
    this.newest.set(text);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.newest.set(undefined), MARKED_MS);
  }
}

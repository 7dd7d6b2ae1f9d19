import { inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';

/** What a dialog's main button does. It runs once at a time; the dialog stays open until it has succeeded. */
export class ClosingAction {
  private readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef);
  private readonly running = signal(false);
  readonly isRunning = this.running.asReadonly();

  /** Stays open as well when the action gives nothing. Whoever fails has told why in a toast. */
  async run(action: () => Promise<unknown>): Promise<void> {
    if (this.running()) {
      return;
    }
    this.running.set(true);
    try {
      if (await action()) {
        this.dialog.close();
      }
    } catch {
      // What was filled in waits for the next try.
    } finally {
      this.running.set(false);
    }
  }

  cancel(): void {
    this.dialog.close();
  }
}

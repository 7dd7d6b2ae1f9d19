import { inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';

/**
 * The action of a dialog's main button. It never runs twice at the same time, and the dialog stays open until
 * it has succeeded.
 */
export class ClosingAction {
  private readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef);
  private readonly running = signal(false);
  readonly isRunning = this.running.asReadonly();

  /**
   * Closes the dialog with the action's result. Without a result it stays open, as after a failure, which the
   * action has reported.
   */
  async run(action: () => Promise<unknown>): Promise<void> {
    if (this.running()) {
      return;
    }
    this.running.set(true);
    try {
      const result = await action();
      if (result) {
        this.dialog.close(result);
      }
    } catch {
      // The dialog stays open with everything that was filled in.
    } finally {
      this.running.set(false);
    }
  }

  cancel(): void {
    this.dialog.close();
  }
}

import { inject, signal } from '@angular/core';
import { MatDialogRef, MatDialogState } from '@angular/material/dialog';

import { WritingGate } from '@client/core/window/writing-gate';

/**
 * The action of a dialog's main button. It never runs twice at the same time, and the dialog stays open until
 * it has succeeded.
 */
export class ClosingAction {
  private readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef);
  private readonly writing = inject(WritingGate);
  private readonly running = signal(false);
  readonly isRunning = this.running.asReadonly();

  /** With `opensChat`, whoever types on while the action runs goes on in the chat that it opens. */
  constructor(private readonly options: { readonly opensChat?: boolean } = {}) {}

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
        if (this.options.opensChat && this.dialog.getState() === MatDialogState.OPEN) {
          this.writing.leadOn();
        }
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

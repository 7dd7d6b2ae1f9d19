import { DestroyRef, inject } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';

import { DialogService } from './dialog.service';

/** Keeps the dialog around a component open while something there would be lost. Create it in a field. */
export class DialogHold {
  private readonly dialogs = inject(DialogService);
  private readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef, { optional: true });
  private letGo: (() => void) | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.release());
  }

  hold(): void {
    if (this.dialog) {
      this.letGo ??= this.dialogs.holdOpen(this.dialog);
    }
  }

  release(): void {
    this.letGo?.();
    this.letGo = undefined;
  }
}

import { DestroyRef, inject } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';

import { DialogService } from './dialog.service';

/** The click that closes a menu, or a key held a moment too long, isn't meant for the dialog. */
const REST_MS = 200;

/** Keeps the dialog around a component open while a menu of that component is. For fields. */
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

  /** Outlives its owner: the dialog may stay when that one goes. */
  release(): void {
    if (this.letGo) {
      setTimeout(this.letGo, REST_MS);
      this.letGo = undefined;
    }
  }
}

import { DestroyRef, inject } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';

import { DialogService } from './dialog.service';

/** A click that closes a popover, or a key that is held a little too long, must not also close the dialog. */
const REST_MS = 200;

/**
 * Keeps the dialog around a component open while a popover of the component is, or something there would be lost.
 * Menus and lists in overlays need no help. Create it in a field.
 */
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

  /** The delay runs even if the component is destroyed meanwhile, because the dialog may stay. */
  release(): void {
    if (this.letGo) {
      setTimeout(this.letGo, REST_MS);
      this.letGo = undefined;
    }
  }
}

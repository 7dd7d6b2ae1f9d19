import { Service, inject } from '@angular/core';
import { MatDialog, MatDialogState } from '@angular/material/dialog';
import { Router } from '@angular/router';

/** Remembers where the person is, so that a late answer leads nobody away who has gone on to something else. */
@Service()
export class Whereabouts {
  private readonly router = inject(Router);
  private readonly dialogs = inject(MatDialog);

  /** The result tells whether the person is still on the same page, and in the same dialog if they were in one. */
  remember(): () => boolean {
    const [page, dialog] = [this.page(), this.dialog()];
    return () => page === this.page() && dialog === this.dialog();
  }

  private page(): string {
    return this.router.url.replace(/[?#].*/, '');
  }

  private dialog(): unknown {
    return this.dialogs.openDialogs.findLast((dialog) => dialog.getState() === MatDialogState.OPEN);
  }
}

import { MatDialogRef } from '@angular/material/dialog';

/** Dialogs that are about one chat or space: they close when it is taken away from the person. */
export class OpenDialogs {
  private readonly dialogs = new Map<string, MatDialogRef<unknown>>();

  readonly register = (id: string, dialog: MatDialogRef<unknown>): void => {
    this.dialogs.set(id, dialog);
    dialog.afterClosed().subscribe(() => {
      if (this.dialogs.get(id) === dialog) {
        this.dialogs.delete(id);
      }
    });
  };

  close(id: string): void {
    this.dialogs.get(id)?.close();
  }
}

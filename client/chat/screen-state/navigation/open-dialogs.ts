import { MatDialogRef } from '@angular/material/dialog';

/** Dialogs that are about one chat or space: they close when it is taken away from the person. */
export class OpenDialogs {
  /**
   * The id of the chat or space that each open dialog is about. A dialog can open another one, so there may
   * be several.
   */
  private readonly dialogs = new Map<MatDialogRef<unknown>, string>();

  readonly register = (id: string, dialog: MatDialogRef<unknown>): void => {
    this.dialogs.set(dialog, id);
    dialog.afterClosed().subscribe(() => this.dialogs.delete(dialog));
  };

  close(id: string): void {
    for (const [dialog, subjectId] of this.dialogs) {
      if (subjectId === id) {
        dialog.close();
      }
    }
  }
}

import { Component, inject } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';

export interface DeletedGroup {
  /** Whether the to-dos of the group are deleted with it. */
  readonly cascade: boolean;
}

/** Asks whether the to-dos of a group are deleted with it. The second button is the one that deletes them. */
@Component({
  selector: 'halvio-delete-group-dialog',
  imports: [DialogComponent],
  template: `
    <vyn-dialog
      mainTitle="Delete group"
      [customButtonHandlers]="true"
      (dangerButtonClicked)="dialog.close({ cascade: false })"
      (secondaryButtonClicked)="dialog.close({ cascade: true })"
    >
      Do you want to delete the group and its to dos, or just the group? To dos that are not deleted will be
      moved to the general group.
    </vyn-dialog>
  `,
})
export class DeleteGroupDialogComponent {
  protected readonly dialog = inject<MatDialogRef<unknown, DeletedGroup>>(MatDialogRef);
}

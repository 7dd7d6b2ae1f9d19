import { Component, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { Commands } from '@client/core/facade/commands';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';

import { libraryErrorText } from '../api/library-errors';
import { FolderChoice } from '../folder-choice/folder-choice';
import { FolderTreeComponent } from '../folder-choice/folder-tree.component';
import { OrgLibraryFacade } from '../state/org-library.facade';
import { LibraryItemDialogData, idOf, nameOf, parentIdOf } from './item-dialog-data';

/** Moves a folder or file of the library to another folder. Closes with the path of that folder. */
@Component({
  selector: 'halvio-library-move-dialog',
  imports: [DialogComponent, FolderTreeComponent],
  template: `
    <vyn-dialog
      mainTitle="Move to"
      primaryButtonName="Move here"
      [subTitle]="name"
      [customButtonHandlers]="true"
      [primaryButtonDisabled]="!choice.selected() || isMoving()"
      [primaryButtonLoading]="isMoving()"
      (primaryButtonClicked)="move()"
      (secondaryButtonClicked)="dialog.close()"
    >
      <halvio-folder-tree [choice]="choice" />
    </vyn-dialog>
  `,
})
export class MoveDialogComponent {
  private readonly item = inject<LibraryItemDialogData>(MAT_DIALOG_DATA).item;
  protected readonly dialog = inject<MatDialogRef<unknown, string>>(MatDialogRef);
  private readonly library = inject(OrgLibraryFacade);
  private readonly commands = new Commands();

  protected readonly name = nameOf(this.item);
  protected readonly choice = new FolderChoice({
    kind: this.item.kind,
    id: idOf(this.item),
    parentId: parentIdOf(this.item),
  });
  protected readonly isMoving = signal(false);

  protected async move(): Promise<void> {
    const target = this.choice.selected();
    if (!target || this.isMoving()) {
      return;
    }
    const label = this.choice.label();
    this.isMoving.set(true);
    const hasMoved = await this.commands.works({
      send: () => this.library.move(this.item, target.id),
      explain: libraryErrorText,
    });
    this.isMoving.set(false);
    if (hasMoved) {
      this.dialog.close(label);
    }
  }
}

/*
 * Asks the user to settle one upload whose name is already taken, and closes with the answer. The
 * dialog data decides once, when the component is created, which cards there are and which one is
 * chosen first. From then on the chosen card drives both the text of the primary button and the
 * value that the dialog closes with. Skipping closes with its own value, whatever card is chosen.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { ChoiceCard, ChoiceCardsComponent } from '@client/ui-kit/choice-list/choice-cards.component';
import { DialogData } from '@client/ui-kit/dialog/dialog-data';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';

import { replaceLinkedCopyNote } from '../state/linked-copy-phrases';
import { LibraryConflictChoice, LibraryUploadConflict } from '../uploads/upload-row';

export interface LibraryConflictDialogData extends DialogData {
  readonly conflict: LibraryUploadConflict;
  /** The number of this conflict among several, counted from 1. */
  readonly position: number;
  /** Others may still turn up while this one shows. */
  readonly total: () => number;
}

/** Asks what becomes of a file whose name is taken. */
@Component({
  selector: 'halvio-library-upload-conflict-dialog',
  imports: [ChoiceCardsComponent, DialogComponent],
  template: `
    <vyn-dialog
      secondaryButtonName="Skip"
      [mainTitle]="'&quot;' + data.conflict.fileName + '&quot; already exists'"
      [subTitle]="subTitle()"
      [customButtonHandlers]="true"
      [primaryButtonName]="buttonName()"
      (primaryButtonClicked)="dialog.close(choice())"
      (secondaryButtonClicked)="dialog.close('Skip')"
    >
      <vyn-choice-cards
        name="library-conflict"
        legend="What to do with this file"
        [cards]="cards"
        [(chosen)]="choice"
      />
    </vyn-dialog>
  `,
})
export class UploadConflictDialogComponent {
  protected readonly data = inject<LibraryConflictDialogData>(MAT_DIALOG_DATA);
  protected readonly dialog = inject<MatDialogRef<unknown, LibraryConflictChoice>>(MatDialogRef);

  /**
   * Calls total inside the computed, so the text follows a count that is backed by a signal.
   * Position 1 with a total of 3 gives "1 of 3 conflicts"; a single conflict gets no subtitle.
   */
  protected readonly subTitle = computed(() => {
    const { position, total } = this.data;
    return total() > 1 ? `${position} of ${total()} conflicts` : undefined;
  });
  /**
   * A folder gets no card for replacing, so keeping both is all it is offered besides skipping.
   */
  protected readonly cards: readonly ChoiceCard<'Replace' | 'KeepBoth'>[] = [
    ...(this.data.conflict.isFolder
      ? []
      : [
          {
            value: 'Replace' as const,
            title: 'Replace the existing file',
            description: replaceLinkedCopyNote(this.data.conflict.linkedCopyCount),
          },
        ]),
    {
      value: 'KeepBoth',
      title: 'Keep both',
      description: `Upload as "${this.data.conflict.suggestedName}".`,
    },
  ];
  /**
   * Has to start with a value that has a card. Replace has none for a folder, so a folder starts
   * with KeepBoth.
   */
  protected readonly choice = signal<'Replace' | 'KeepBoth'>(
    this.data.conflict.isFolder ? 'KeepBoth' : 'Replace',
  );
  protected readonly buttonName = computed(() => (this.choice() === 'Replace' ? 'Replace' : 'Keep both'));
}

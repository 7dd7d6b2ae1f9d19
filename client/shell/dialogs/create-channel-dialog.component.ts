import { Component, inject, viewChild } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { ChannelDetailsComponent } from '@client/chat/channel-details/channel-details.component';
import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { ChatSection } from '@common/protocol/chat-records';

export interface CreateChannelDialogData {
  /** The section from whose menu the dialog was opened. */
  readonly selectedSection?: ChatSection;
}

/** Creates a channel and opens it. */
@Component({
  selector: 'halvio-create-channel-dialog',
  imports: [ChannelDetailsComponent, DialogComponent],
  template: `
    <vyn-dialog
      mainTitle="Create Channel"
      primaryButtonName="Create Channel"
      [action]="action"
      [primaryButtonDisabled]="!details.canSave()"
      (primaryButtonClicked)="create()"
    >
      <form (submit)="$event.preventDefault(); create()">
        <halvio-channel-details #details [sectionId]="data.selectedSection?.id" />
        <button type="submit" hidden></button>
      </form>
    </vyn-dialog>
  `,
})
export class CreateChannelDialogComponent {
  protected readonly data = inject<CreateChannelDialogData>(MAT_DIALOG_DATA);
  protected readonly action = new ClosingAction({ opensChat: true });

  private readonly details = viewChild.required(ChannelDetailsComponent);

  protected create(): void {
    void this.action.run(() => this.details().saveChannel());
  }
}

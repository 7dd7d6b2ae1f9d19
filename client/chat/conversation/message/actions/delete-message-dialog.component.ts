import { Component, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { ChatMessage } from '@common/protocol/chat-records';

import { HalvioFacade } from '../../../store/halvio-facade';
import { MessageContentComponent } from '../content/message-content.component';

/** Shows what would be deleted before it is. */
@Component({
  selector: 'halvio-delete-message-dialog',
  imports: [DialogComponent, MessageContentComponent],
  template: `
    <vyn-dialog
      mainTitle="Delete Message"
      [customButtonHandlers]="true"
      [dangerButtonDisabled]="isDeleting()"
      (secondaryButtonClicked)="dialog.close()"
      (dangerButtonClicked)="delete()"
    >
      <p>Are you sure you want to delete this message?</p>
      <div class="copy" tabindex="0" role="group" aria-label="The message">
        <halvio-message-content standalone [message]="message" />
      </div>
    </vyn-dialog>
  `,
  styles: `
    .copy {
      max-height: 300px;
      margin-top: 12px;
      padding: 12px;
      overflow: auto;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-125);
    }
  `,
})
export class DeleteMessageDialogComponent {
  private readonly store = inject(HalvioFacade);
  protected readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef);
  protected readonly message = inject<{ messageToDelete: ChatMessage }>(MAT_DIALOG_DATA).messageToDelete;
  protected readonly isDeleting = signal(false);

  /** After a failure, which a toast tells of, one can try again. */
  protected async delete(): Promise<void> {
    this.isDeleting.set(true);
    try {
      await this.store.deleteMessage(this.message.chatId, this.message.id);
      this.dialog.close();
    } catch {
      this.isDeleting.set(false);
    }
  }
}

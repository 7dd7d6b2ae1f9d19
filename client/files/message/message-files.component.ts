import { Component, computed, inject, input } from '@angular/core';

import { HalvioDataState } from '@client/chat/state/halvio-data-state';
import { ChatMessage } from '@client/core/records/chat-records';
import { UsersFacade } from '@client/orgs/users/users.facade';

import { AttachmentSectionComponent } from './attachment-section.component';
import { CollapsedAttachmentsService } from './collapsed-attachments.service';

/** The files of a message, which can be folded away. */
@Component({
  selector: 'halvio-message-files',
  imports: [AttachmentSectionComponent],
  template: `
    <halvio-attachment-section
      [attachments]="message().attachments ?? []"
      [authorName]="authorName()"
      [channel]="channel()"
      [collapsed]="isCollapsed()"
      [messageId]="message().id"
      (toggleCollapse)="toggle()"
    />
  `,
})
export class MessageFilesComponent {
  readonly message = input.required<ChatMessage>();

  private readonly collapsed = inject(CollapsedAttachmentsService);
  private readonly chats = inject(HalvioDataState);
  private readonly users = inject(UsersFacade);

  protected readonly channel = computed(() => this.chats.channelMap().get(this.message().chatId));
  protected readonly authorName = computed(() => this.users.userNameMap().get(this.message().userId ?? ''));
  protected readonly isCollapsed = computed(() => {
    const { chatId, id } = this.message();
    return this.collapsed.getCollapsedAttachmentsForChannel(chatId)().has(id);
  });

  protected toggle(): void {
    const { chatId, id } = this.message();
    if (this.isCollapsed()) {
      this.collapsed.expandAttachmentsForMessage(chatId, id);
    } else {
      this.collapsed.collapseAttachmentsForMessage(chatId, id);
    }
  }
}

import { Component, computed, inject, input, signal } from '@angular/core';

import { CustomEmojiReducedMotionDirective } from '@client/chat/conversation/message/text/custom-emoji-reduced-motion.directive';
import { MessageText } from '@client/chat/conversation/message/text/message-text';
import { AttachmentSectionComponent } from '@client/files/message/attachment-section.component';
import { CollapsedAttachmentsService } from '@client/files/message/collapsed-attachments.service';
import { ChatMessage } from '@common/protocol/chat-records';

import { announcementIn } from './shown-announcement';

/** An announcement in the chat where somebody has got it. */
@Component({
  selector: 'halvio-announcement-message',
  imports: [AttachmentSectionComponent, CustomEmojiReducedMotionDirective],
  template: `
    @for (block of text.blocks(); track block.id) {
      <div
        class="message-block-inner halvio-message-text"
        halvioMessageCustomEmojiReducedMotion
        [innerHTML]="block.shown"
      ></div>
    }
    @if (announcement().attachments.length > 0) {
      <halvio-attachment-section
        [isAnnouncementFile]="true"
        [attachments]="announcement().attachments"
        [collapsed]="collapsed.isCollapsed(message())"
        [messageId]="message().id"
        (toggleCollapse)="collapsed.toggle(message())"
      />
    }
  `,
})
export class AnnouncementMessageComponent {
  readonly message = input.required<ChatMessage>();

  protected readonly collapsed = inject(CollapsedAttachmentsService);
  protected readonly announcement = computed(() => announcementIn(this.message()));
  protected readonly text = new MessageText(
    computed(() => ({ ...this.message(), body: this.announcement().body, editedDateTime: undefined })),
    signal(undefined),
  );
}

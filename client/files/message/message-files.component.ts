/*
 * Prepares the data of one message for the section that shows its attachments, with its GIFs
 * placed inside. Attachments that are linked copies are first combined with the entries of the
 * library store, so the section gets complete records. The folded state lives in a shared service,
 * which the template both reads and toggles. An effect hands the attachments of each new message
 * to the library store.
 */
import { Component, computed, effect, inject, input, untracked } from '@angular/core';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { ChatReference } from '@client/core/api/chat/chat-paths';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatMessage } from '@common/protocol/chat-records';

import { gifsIn } from '../gifs/gif';
import { MessageGifsComponent } from '../gifs/message-gifs.component';
import { LibraryFileStore } from '../library-store/library-file-store';
import { linkedEntriesOf, resolveLinkedAttachments, sameEntryMap } from '../library-store/linked-copies';
import { AttachmentSectionComponent } from './attachment-section.component';
import { CollapsedAttachmentsService } from './collapsed-attachments.service';

/** The files and GIFs of a message, which can be folded up. */
@Component({
  selector: 'halvio-message-files',
  imports: [AttachmentSectionComponent, MessageGifsComponent],
  template: `
    <halvio-attachment-section
      [attachments]="attachments()"
      [channel]="channel()"
      [collapsed]="collapsed.isCollapsed(message())"
      [gifCount]="gifs().length"
      [messageId]="message().id"
      (toggleCollapse)="collapsed.toggle(message())"
    >
      @if (gifs().length > 0) {
        <halvio-message-gifs [gifs]="gifs()" />
      }
    </halvio-attachment-section>
  `,
})
export class MessageFilesComponent {
  readonly message = input.required<ChatMessage>();

  protected readonly collapsed = inject(CollapsedAttachmentsService);
  private readonly chats = inject(HalvioDataState);
  private readonly library = inject(LibraryFileStore);

  protected readonly channel = computed((): ChatReference => {
    const { chatId } = this.message();
    // The chat may be a thread that nobody has opened yet, since lists show its messages as well.
    return this.chats.channelMap().get(chatId) ?? { id: chatId, type: ChatTypes.Thread };
  });
  /** The library files from which linked copies take their fields. */
  private readonly linkedEntries = computed(() => linkedEntriesOf([this.message()], this.library.fileMap()), {
    equal: sameEntryMap,
  });
  /**
   * Works on the filtered entries instead of the whole library map, so a library change that
   * `sameEntryMap` counts as equal leaves this list as it is. A message without attachments gives
   * an empty list to resolve.
   */
  protected readonly attachments = computed(() =>
    resolveLinkedAttachments(this.message().attachments ?? [], this.linkedEntries()),
  );
  protected readonly gifs = computed(() => gifsIn(this.message()));

  constructor() {
    effect(() => {
      const { attachments = [] } = this.message();
      // Only the message may start this effect again. Without `untracked`, signals that the store
      // reads while learning would become triggers too.
      untracked(() => this.library.learnFrom(attachments));
    });
  }
}

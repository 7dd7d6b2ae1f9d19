import { Service, inject } from '@angular/core';

import { ChatMessage } from '@common/protocol/chat-records';

import { ChatDraft } from '../../../screen-state/drafts/chat-draft';
import { MessageDraftService } from '../../../screen-state/drafts/message-draft.service';

interface UnsavedEdit {
  /** What the message said when the edit began. */
  readonly source: string;
  readonly text: string;
}

/** Stands before the message's id, because the id alone is the key of a thread that is being started there. */
const EDIT_OF = 'edit of ';

/** What people are writing in place of messages, so that it outlives the rows that it is written in, and the page. */
@Service()
export class UnsavedEdits {
  private readonly drafts = inject(MessageDraftService);

  /** Nothing when the message was changed after this edit had begun. */
  get(messageId: string, source: string): string | undefined {
    const edit = this.of(messageId).content();
    return edit.source === source ? edit.text : undefined;
  }

  has(messageId: string): boolean {
    return this.of(messageId).content().source !== undefined;
  }

  /** The message of this chat that the person was changing last. */
  begunIn(chatId: string): string | undefined {
    return this.drafts
      .within(new Set([chatId]))
      .filter(({ content }) => content().source !== undefined && content().source !== content().text)
      .at(-1)
      ?.chatId.slice(EDIT_OF.length);
  }

  keep({ id, chatId }: Pick<ChatMessage, 'id' | 'chatId'>, edit: UnsavedEdit): void {
    this.of(id).change({ ...edit, parentChatId: chatId });
  }

  forget(messageId: string): void {
    this.of(messageId).change({ source: undefined, text: '' });
  }

  private of(messageId: string): ChatDraft {
    return this.drafts.of(EDIT_OF + messageId);
  }
}

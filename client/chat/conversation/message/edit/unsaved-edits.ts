import { Service, inject, signal } from '@angular/core';

import { ChatMessage } from '@common/protocol/chat-records';

import { ChatDraft } from '../../../screen-state/drafts/chat-draft';
import { MessageDraftService } from '../../../screen-state/drafts/message-draft.service';
import { editableText, withText } from './edited-message';

type EditedMessage = Pick<ChatMessage, 'id' | 'chatId' | 'body'>;

/** Stands before the message's id, because the id alone is the key of a thread that is being started there. */
const EDIT_OF = 'edit of ';
const NONE = { source: undefined, text: '' };

/** What people are writing in place of messages, so that it outlives the rows that it is written in, and the page. */
@Service()
export class UnsavedEdits {
  private readonly drafts = inject(MessageDraftService);
  /** The texts that are being saved, by the ids of their messages. */
  private readonly underWay = signal<ReadonlyMap<string, string>>(new Map());

  /** Nothing when the message was changed after this edit had begun. */
  get(message: EditedMessage): string | undefined {
    const edit = this.of(message.id).content();
    return edit.source === editableText(message) ? edit.text : undefined;
  }

  has(messageId: string): boolean {
    return this.of(messageId).content().source !== undefined;
  }

  /** The message of this chat that the person was changing last. */
  begunIn(chatId: string): string | undefined {
    return this.drafts
      .within(new Set([chatId]))
      .filter(({ content }) => content().source !== undefined && content().source !== content().text)
      .map((draft) => draft.chatId.slice(EDIT_OF.length))
      .findLast((messageId) => !this.underWay().has(messageId));
  }

  keep(message: EditedMessage, text: string): void {
    const { id, chatId } = message;
    this.of(id).change({ source: editableText(message), text, parentChatId: chatId });
  }

  /**
   * Shows the text as that of the message until the request has ended. When that fails, the next edit begins with it.
   */
  async save(message: EditedMessage, text: string, request: Promise<void>): Promise<void> {
    const { id } = message;
    const draft = this.of(id);
    this.keep(message, text);
    this.underWay.update((texts) => new Map(texts).set(id, text));
    try {
      await request;
      const edit = draft.content();
      if (edit.text === text) {
        draft.change(NONE);
      } else if (edit.source !== undefined) {
        // The person has begun to change it again.
        draft.change({ source: text });
      }
    } catch {
      // A toast has reported the failure.
    }
    if (this.underWay().get(id) === text) {
      this.underWay.update((texts) => new Map([...texts].filter(([one]) => one !== id)));
    }
  }

  /** The message with the text that is being saved. */
  shown<Message extends EditedMessage>(message: Message): Message {
    const text = this.underWay().get(message.id);
    return text === undefined ? message : withText(message, text);
  }

  forget(messageId: string): void {
    this.of(messageId).change(NONE);
  }

  private of(messageId: string): ChatDraft {
    return this.drafts.of(EDIT_OF + messageId);
  }
}

import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { MessagesApi } from '@client/core/api/chat/messages-api';
import { withEntities, withMerged } from '@client/core/facade/collection-state';
import { Loader } from '@client/core/facade/loader';
import { whereAbsenceIsUsual } from '@client/core/http/absence-context';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatMessage } from '@common/protocol/chat-records';

import { ChatStore } from '../chat-store';
import { deletedPlaceholder } from './message-copies';

export interface ReferencedMessage {
  readonly messageId: string;
  readonly channelId: string;
  /** Needed where the chat isn't loaded yet. */
  readonly spaceId?: string;
  readonly chatType?: ChatTypes;
}

/** The messages that replies and threads refer to, wherever they are. */
export class ReferenceMessages {
  private readonly api = inject(MessagesApi);
  private readonly messages: Loader<string>;
  /** The chat of each message. */
  private readonly places = new Map<string, ReferencedMessage>();

  constructor(
    private readonly store: ChatStore,
    onArrival: (messages: readonly ChatMessage[]) => void,
  ) {
    const { state } = store;
    this.messages = store.loader({
      read: ([messageId = '']) => this.read(this.places.get(messageId) as ReferencedMessage),
      held: (messageId) => state.referenceMessages().entityMap.get(messageId),
      write: (message) => {
        const vm = { bundleWithNext: false, bundleWithPrevious: false };
        patchState(state, ({ referenceMessages }) => ({
          referenceMessages: withMerged(referenceMessages, [{ ...message, vm }]),
        }));
        onArrival([message]);
      },
      failure: 'There was an error loading the message',
      mostKeys: 1,
    });
  }

  readonly loadReferencedMessageById = async (asked: ReferencedMessage): Promise<void> => {
    const reference = this.located(asked);
    this.places.set(reference.messageId, reference);
    await this.messages.load(reference.messageId);
  };

  /**
   * After a gap in the live connection: drops all messages that none of these chats refers to. The others
   * stay until they are read again.
   */
  keepOnly(shownChatIds: Iterable<string>): void {
    const shown = new Set(
      [...shownChatIds].flatMap((chatId) => this.referencesIn(chatId)).map(({ messageId }) => messageId),
    );
    patchState(this.store.state, ({ referenceMessages }) => ({
      referenceMessages: withEntities(
        referenceMessages,
        referenceMessages.entities.filter(({ id }) => shown.has(id)),
      ),
    }));
  }

  /** Reads the messages again that a chat on screen refers to, since they may have changed during a gap. */
  async catchUp(chatId: string): Promise<void> {
    const { entityMap } = this.store.state.referenceMessages();
    const shown = this.referencesIn(chatId).filter(({ messageId }) => entityMap.has(messageId));
    await Promise.all(shown.map(this.loadReferencedMessageById));
  }

  /** All messages that a chat refers to: targets of replies, and the message that a thread was started on. */
  private referencesIn(chatId: string): ReferencedMessage[] {
    const { parentMessageId, parentChannelId } = this.store.chat(chatId) ?? {};
    const { entities } = this.store.channelState(chatId)().messages;
    const references = entities.flatMap(({ replyToMessageId: messageId }) =>
      messageId ? [{ messageId, channelId: chatId }] : [],
    );
    return parentMessageId && parentChannelId
      ? [...references, { messageId: parentMessageId, channelId: parentChannelId }]
      : references;
  }

  /**
   * A reply in a thread may refer to the message that the thread was started on, which lies in the parent
   * channel.
   */
  private located(reference: ReferencedMessage): ReferencedMessage {
    const { messageId, channelId } = reference;
    const { parentMessageId, parentChannelId } = this.store.chat(channelId) ?? {};
    return parentMessageId === messageId && parentChannelId
      ? { messageId, channelId: parentChannelId }
      : reference;
  }

  private async read({ messageId, channelId, spaceId, chatType }: ReferencedMessage): Promise<ChatMessage> {
    const shown = this.store.message(channelId, messageId);
    if (shown) {
      return shown;
    }
    const chat = this.store.chat(channelId);
    try {
      return await this.api.getInternalChatMessage(
        { id: channelId, spaceId: spaceId ?? chat?.spaceId, type: chatType ?? chat?.type },
        messageId,
        whereAbsenceIsUsual(),
      );
    } catch (error) {
      if (isHttpErrorResponse(error) && error.status === 404) {
        return deletedPlaceholder(messageId, channelId);
      }
      throw error;
    }
  }
}

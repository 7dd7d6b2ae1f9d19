import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { InternalChatV2Api } from '@client/core/api/chat/internal-chat-v2-api';
import { withEntities, withMerged } from '@client/core/facade/collection-state';
import { Feedback } from '@client/core/feedback/feedback';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { ChatTypes } from '@client/core/records/chat-enums';
import { ChatMessage } from '@client/core/records/chat-records';

import { ChatStore } from '../chat-store';
import { deletedPlaceholder } from './message-copies';

export interface ReferencedMessage {
  readonly messageId: string;
  readonly channelId: string;
  /** Where the chat isn't known yet. */
  readonly spaceId?: string;
  readonly chatType?: ChatTypes;
}

/** The messages that replies and threads refer to, wherever they are. */
export class ReferenceMessages {
  private readonly api = inject(InternalChatV2Api);
  private readonly feedback = inject(Feedback);
  /** Read before a gap in the live connection. They stay on screen until they are read again. */
  private outdated = new Set<string>();

  constructor(private readonly store: ChatStore) {}

  /** Once; after a failure it can be asked for again. */
  readonly loadReferencedMessageById = async (reference: ReferencedMessage): Promise<void> => {
    try {
      await this.load(reference);
    } catch (error) {
      this.feedback.showError('There was an error loading the message', error);
      throw error;
    }
  };

  /** Forgets all that none of these chats shows. */
  distrust(shownChatIds: Iterable<string>): void {
    const shown = [...shownChatIds].flatMap((chatId) => this.referencesIn(chatId));
    this.outdated = new Set(shown.map(({ messageId }) => messageId));
    patchState(this.store.state, ({ referenceMessages }) => ({
      referenceMessages: withEntities(
        referenceMessages,
        referenceMessages.entities.filter(({ id }) => this.outdated.has(id)),
      ),
    }));
  }

  /** Reads again what a chat on screen shows. */
  async refresh(chatId: string): Promise<void> {
    const outdated = this.referencesIn(chatId).filter(({ messageId }) => this.outdated.has(messageId));
    await Promise.allSettled(outdated.map((reference) => this.load(reference)));
  }

  /** What the messages of a chat refer to, and the message that a thread hangs on. */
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

  /** What somebody answers in a thread may be the message that the thread hangs on. */
  private located(reference: ReferencedMessage): ReferencedMessage {
    const { messageId, channelId } = reference;
    const { parentMessageId, parentChannelId } = this.store.chat(channelId) ?? {};
    return parentMessageId === messageId && parentChannelId
      ? { messageId, channelId: parentChannelId }
      : reference;
  }

  private async load(asked: ReferencedMessage): Promise<void> {
    const reference = this.located(asked);
    const { messageId, channelId } = reference;
    const { referenceMessages, referenceMessageIdsLoading } = this.store.state;
    const isKnown = referenceMessages().entityMap.has(messageId) && !this.outdated.has(messageId);
    if (isKnown || referenceMessageIdsLoading().includes(messageId)) {
      return;
    }
    const belongs = this.store.generation.ofCommand();
    const { outdated } = this;
    this.setLoading(messageId, true);
    try {
      const message = this.store.message(channelId, messageId) ?? (await this.fetch(reference));
      if (belongs()) {
        const vm = { bundleWithNext: false, bundleWithPrevious: false };
        patchState(this.store.state, (state) => ({
          referenceMessages: withMerged(state.referenceMessages, [{ ...message, vm }]),
        }));
      }
      outdated.delete(messageId);
    } finally {
      this.setLoading(messageId, false);
    }
  }

  private async fetch({ messageId, channelId, spaceId, chatType }: ReferencedMessage): Promise<ChatMessage> {
    const chat = this.store.chat(channelId);
    try {
      return await this.api.getInternalChatMessage(
        { id: channelId, spaceId: spaceId ?? chat?.spaceId, type: chatType ?? chat?.type },
        messageId,
      );
    } catch (error) {
      if (isHttpErrorResponse(error) && error.status === 404) {
        return deletedPlaceholder(messageId, channelId);
      }
      throw error;
    }
  }

  private setLoading(messageId: string, isLoading: boolean): void {
    patchState(this.store.state, ({ referenceMessageIdsLoading: ids }) => ({
      referenceMessageIdsLoading: isLoading ? [...ids, messageId] : ids.filter((id) => id !== messageId),
    }));
  }
}

import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { InternalChatV1Api } from '@client/core/api/chat/internal-chat-v1-api';
import { InternalChatV2Api, NewMessage } from '@client/core/api/chat/internal-chat-v2-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { withMerged } from '@client/core/facade/collection-state';
import { Feedback } from '@client/core/feedback/feedback';
import { ChatTypes } from '@client/core/records/chat-enums';
import { ChatMessage, InternalChat } from '@client/core/records/chat-records';

import { ChatStore } from '../chat-store';
import { PAGE_SIZE } from './message-cache';
import { MessageCopies, deletedPlaceholder } from './message-copies';
import { edited, withReaction, withoutReaction } from './message-events';
import { MessageLoader } from './message-loader';

export interface PostedMessage {
  readonly chatId: string;
  readonly message: Omit<NewMessage, 'forceNotification'>;
  readonly forceNotification?: boolean;
}

export interface ReferencedMessage {
  readonly messageId: string;
  readonly channelId: string;
  /** Where the chat isn't known yet. */
  readonly spaceId?: string;
  readonly chatType?: ChatTypes;
}

/**
 * What people do with single messages. Nothing is shown before the service has accepted it; a failure is
 * told by a toast and passed on, so that what was written can be given back.
 */
export class MessageCommands {
  private readonly api = inject(InternalChatV2Api);
  private readonly chats = inject(InternalChatV1Api);
  private readonly auth = inject(AuthFacade);
  private readonly feedback = inject(Feedback);

  constructor(
    private readonly store: ChatStore,
    private readonly copies: MessageCopies,
    private readonly loader: MessageLoader,
    private readonly loadChat: (chatId: string) => void,
  ) {}

  async postMessage({ chatId, message, forceNotification }: PostedMessage): Promise<void> {
    const chat = this.store.chat(chatId) ?? { id: chatId };
    await this.reported(
      this.api.postChatMessage(chat, { ...message, forceNotification }),
      'There was an error sending this message.',
    );
    // Who writes while reading old messages wants to see what they wrote.
    if (this.store.channelState(chatId)().hasNewerMessagesToLoad) {
      await this.loader.reloadChannelFromLatest(chatId);
    }
  }

  async editMessage(chatId: string, message: ChatMessage): Promise<void> {
    await this.onChat(
      chatId,
      (chat) => this.api.editMessage(chat, message),
      'There was an error editing your message. Please try again.',
      () => {
        const childThreadId = this.store.message(chatId, message.id)?.childThreadId;
        const change = edited({ body: message.body, childThreadId }, new Date().toISOString());
        this.copies.change(chatId, message.id, change);
      },
    );
  }

  async deleteMessage(chatId: string, messageId: string): Promise<void> {
    await this.onChat(
      chatId,
      (chat) => this.api.deleteMessage(chat, messageId),
      'There was an error deleting your message. Please try again.',
      () => {
        this.copies.remove(chatId, messageId);
        this.feedback.showSuccess('Message deleted successfully');
      },
    );
  }

  async pinMessage(chatId: string, messageId: string): Promise<void> {
    await this.onChat(
      chatId,
      (chat) => this.api.pinMessage(chat, messageId),
      'There was an error pinning the message. Please try again.',
      () => this.feedback.showSuccess('Message pinned successfully.'),
    );
  }

  async unpinMessage(chatId: string, messageId: string): Promise<void> {
    await this.onChat(
      chatId,
      (chat) => this.api.unpinMessage(chat, messageId),
      'There was an error unpinning the message. Please try again.',
      () => this.feedback.showSuccess('Message unpinned successfully.'),
    );
  }

  async addReaction(
    chatId: string,
    messageId: string,
    emoji: string,
    emojiGroupTimestamp?: string,
  ): Promise<void> {
    await this.onChat(
      chatId,
      (chat) => this.api.addReaction(chat, messageId, emoji, emojiGroupTimestamp),
      'There was an error adding a reaction.',
      (userId) => this.copies.change(chatId, messageId, withReaction({ emoji, userId, emojiGroupTimestamp })),
    );
  }

  async removeReaction(chatId: string, messageId: string, emoji: string): Promise<void> {
    await this.onChat(
      chatId,
      (chat) => this.api.removeReaction(chat, messageId, emoji),
      'There was an error removing a reaction.',
      (userId) => this.copies.change(chatId, messageId, withoutReaction({ emoji, userId })),
    );
  }

  async postUserTyping(chatId: string): Promise<void> {
    await this.chats.postUserIsTyping(chatId);
  }

  /** The target of a reply that isn't on screen. */
  async loadReferencedMessageById(reference: ReferencedMessage): Promise<void> {
    const { messageId, channelId } = reference;
    const { referenceMessages, referenceMessageIdsLoading } = this.store.state;
    if (referenceMessages().entityMap.has(messageId) || referenceMessageIdsLoading().includes(messageId)) {
      return;
    }
    const belongs = this.store.generation.ofRead();
    this.setReferenceLoading(messageId, true);
    try {
      const message = this.store.message(channelId, messageId) ?? (await this.fetchReferenced(reference));
      if (belongs()) {
        const vm = { bundleWithNext: false, bundleWithPrevious: false };
        patchState(this.store.state, (state) => ({
          referenceMessages: withMerged(state.referenceMessages, [{ ...message, vm }]),
        }));
      }
    } catch (error) {
      this.feedback.showError('There was an error loading the message', error);
      throw error;
    } finally {
      this.setReferenceLoading(messageId, false);
    }
  }

  /** Pages count from 1; the latest pins come first. */
  async loadPinnedMessagesForChannel(chatId: string, page = 1): Promise<void> {
    const chat = this.store.chat(chatId);
    const pins = this.store.channelState(chatId)().pinnedMessages;
    if (!chat || pins.allPagesLoaded || page <= pins.pagesRetrieved || pins.pendingPages.includes(page)) {
      return;
    }
    const belongs = this.store.generation.ofRead();
    this.patchPins(chatId, ({ pendingPages }) => ({
      isLoading: true,
      hasError: false,
      pendingPages: [...pendingPages, page],
    }));
    try {
      const messages = await this.api.getPinnedMessages(chat, (page - 1) * PAGE_SIZE, PAGE_SIZE);
      if (belongs()) {
        this.patchPins(chatId, (pinned) => ({
          ...withMerged(
            pinned,
            messages.map((message) => ({ ...message, vm: {} })),
          ),
          pagesRetrieved: Math.max(pinned.pagesRetrieved, page),
          allPagesLoaded: messages.length < PAGE_SIZE,
        }));
        const unknown = new Set(
          messages.map((message) => message.chatId).filter((id) => !this.store.chat(id)),
        );
        unknown.forEach(this.loadChat);
      }
    } catch {
      this.patchPins(chatId, () => ({ hasError: true }));
    } finally {
      this.patchPins(chatId, ({ pendingPages }) => ({
        isLoading: false,
        pendingPages: pendingPages.filter((pending) => pending !== page),
      }));
    }
  }

  private async fetchReferenced({
    messageId,
    channelId,
    spaceId,
    chatType,
  }: ReferencedMessage): Promise<ChatMessage> {
    const chat = this.store.chat(channelId);
    try {
      return await this.api.getInternalChatMessage(
        { id: channelId, spaceId: spaceId ?? chat?.spaceId, type: chatType ?? chat?.type },
        messageId,
      );
    } catch (error) {
      if ((error as { status?: number }).status === 404) {
        return deletedPlaceholder(messageId, channelId);
      }
      throw error;
    }
  }

  private setReferenceLoading(messageId: string, isLoading: boolean): void {
    patchState(this.store.state, ({ referenceMessageIdsLoading: ids }) => ({
      referenceMessageIdsLoading: isLoading ? [...ids, messageId] : ids.filter((id) => id !== messageId),
    }));
  }

  private patchPins(chatId: string, change: (pins: PinnedMessages) => Partial<PinnedMessages>): void {
    this.store.patchChannel(chatId, ({ pinnedMessages }) => ({
      pinnedMessages: { ...pinnedMessages, ...change(pinnedMessages) },
    }));
  }

  /** Runs a request on a known chat; `apply` gets the id of the signed-in user. */
  private async onChat(
    chatId: string,
    request: (chat: InternalChat) => Promise<unknown>,
    errorMessage: string,
    apply: (userId: string) => void,
  ): Promise<void> {
    const chat = this.store.chat(chatId);
    const belongs = this.store.generation.ofCommand();
    if (chat) {
      await this.reported(request(chat), errorMessage);
      if (belongs()) {
        apply(this.auth.currentUserId() ?? '');
      }
    }
  }

  private async reported(request: Promise<unknown>, errorMessage: string): Promise<void> {
    try {
      await request;
    } catch (error) {
      this.feedback.showError(errorMessage, error);
      throw error;
    }
  }
}

type PinnedMessages = ReturnType<ReturnType<ChatStore['channelState']>>['pinnedMessages'];

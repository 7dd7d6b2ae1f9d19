import { inject } from '@angular/core';

import { InternalChatV2Api } from '@client/core/api/chat/internal-chat-v2-api';
import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';
import { MessageBlockType } from '@client/core/records/chat-enums';
import { ChatMessage, InternalChat } from '@client/core/records/chat-records';

import { ChatStore } from '../chat-store';
import {
  JUMP_SIDE,
  MessagePageRequest,
  PAGE_SIZE,
  isRefusedForGood,
  superseded,
  wasServed,
  withJumpServed,
  withPageFailed,
  withPageServed,
  withPageStarted,
} from './message-cache';

export interface ChannelPageRequest {
  readonly channelId: string;
  readonly request: MessagePageRequest;
}

/** Fills the messages of a chat page by page, or around one message. */
export class MessageLoader {
  private readonly api = inject(InternalChatV2Api);
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);
  /** The newest jump of each chat: an older one gives way to it. */
  private readonly newestJumps = new Map<string, string>();

  constructor(
    private readonly store: ChatStore,
    /** The service no longer knows the chat. */
    private readonly onChatGone: (chatId: string) => void,
  ) {}

  /** Always resolves; a page that could not be had may be asked for again. */
  async loadMessagesForChannel({ channelId, request }: ChannelPageRequest): Promise<void> {
    const chat = this.store.chat(channelId);
    if (chat && !wasServed(this.store.channelState(channelId)(), request)) {
      await this.loadPage(chat, request);
    }
  }

  /** Starts over with the newest page. */
  async reloadChannelFromLatest(chatId: string): Promise<void> {
    this.store.purgeMessages(chatId);
    await this.loadMessagesForChannel({ channelId: chatId, request: { items: -PAGE_SIZE } });
  }

  /**
   * Catches up after a gap in the live connection. What is on screen stays until its successor is there;
   * whoever reads further up gets the surroundings of the message they are at.
   */
  async refreshChannel(chatId: string, readingMessageId?: string): Promise<void> {
    const chat = this.store.chat(chatId);
    if (!chat) {
      return;
    }
    this.store.patchChannel(chatId, superseded);
    if (readingMessageId) {
      await this.loadAround(chat, readingMessageId, (target) => target).catch(() => undefined);
    } else {
      await this.loadPage(chat, { items: -PAGE_SIZE }, true);
    }
  }

  /** The messages around one of them, in place of what the chat held. */
  async loadPageForMessage(chatId: string, messageId: string): Promise<void> {
    const chat = this.store.chat(chatId);
    if (!chat) {
      return;
    }
    this.setJumping(chatId, true);
    this.store.purgeMessages(chatId);
    try {
      await this.loadAround(chat, messageId, (target) => ({
        ...target,
        vm: { ...target.vm, isScrollTarget: true },
      }));
    } catch (error) {
      this.completeMessageJump(chatId);
      this.feedback.showError('There was an error loading the message page.', error);
      throw error;
    }
  }

  /** The view has scrolled to the target, or given up. */
  completeMessageJump(chatId: string): void {
    this.setJumping(chatId, false);
  }

  /** Marks a target that is loaded already. */
  setQuickScrollTarget(chatId: string, messageId: string): void {
    this.setFlags(chatId, messageId, { isQuickScrollTarget: true });
  }

  /** The highlight of the target has been shown. */
  clearFlash(chatId: string, messageId: string): void {
    this.setFlags(chatId, messageId, { isScrollTarget: false, isQuickScrollTarget: false });
  }

  private async loadPage(
    chat: InternalChat,
    request: MessagePageRequest,
    replacesRows = false,
  ): Promise<void> {
    const stillWanted = this.startPage(chat.id);
    const { items = 0, timestampStart } = request;
    try {
      const page = await this.api.getInternalChatMessages(chat, timestampStart, items);
      if (stillWanted()) {
        const isShort = page.length < Math.abs(items);
        this.store.patchChannel(chat.id, (state) =>
          withPageServed(state, request, { messages: page.filter(isShown), isShort, replacesRows }),
        );
      }
    } catch (error) {
      const status = (error as { status?: unknown } | undefined)?.status;
      this.logger.warn('[HalvioFacade] messages load failed', chat.id, status, request, error);
      if (stillWanted()) {
        this.store.patchChannel(chat.id, (state) =>
          withPageFailed(state, request, isRefusedForGood(status, request)),
        );
        if (status === 404) {
          this.onChatGone(chat.id);
        }
      }
    }
  }

  /** Asked again when something else than a newer jump emptied the cache meanwhile. */
  private async loadAround(
    chat: InternalChat,
    messageId: string,
    mark: (target: ChatMessage) => ChatMessage,
  ): Promise<void> {
    this.newestJumps.set(chat.id, messageId);
    const stillWanted = this.startPage(chat.id);
    try {
      const [older, target, newer] = await Promise.all([
        this.api.getPreviousMessages(chat, messageId, JUMP_SIDE),
        this.api.getInternalChatMessage(chat, messageId),
        this.api.getNextMessages(chat, messageId, JUMP_SIDE),
      ]);
      if (stillWanted()) {
        this.store.patchChannel(chat.id, (state) =>
          withJumpServed(state, {
            messages: [...older, mark(target), ...newer].filter(isShown),
            reachesOldest: older.length < JUMP_SIDE,
            reachesNewest: newer.length < JUMP_SIDE,
          }),
        );
        return;
      }
    } catch (error) {
      if (stillWanted()) {
        this.store.patchChannel(chat.id, (state) => withPageFailed(state, {}, false));
      }
      throw error;
    }
    if (this.newestJumps.get(chat.id) === messageId && this.store.chat(chat.id)) {
      await this.loadAround(chat, messageId, mark);
    }
  }

  /** Notes a page on its way; the answer tells whether the cache is still the one it was asked for. */
  private startPage(chatId: string): () => boolean {
    this.store.patchChannel(chatId, withPageStarted);
    const state = this.store.channelState(chatId);
    const { cacheGeneration } = state();
    return () => state().cacheGeneration === cacheGeneration;
  }

  private setJumping(chatId: string, isLoadingParticularMessage: boolean): void {
    this.store.patchChat(chatId, (chat) =>
      Boolean(chat.isLoadingParticularMessage) === isLoadingParticularMessage
        ? chat
        : { ...chat, isLoadingParticularMessage },
    );
  }

  private setFlags(chatId: string, messageId: string, flags: ChatMessage['vm']): void {
    this.store.applyToMessages(chatId, {
      type: 'changed',
      messageId,
      change: (message) => ({ ...message, vm: { ...message.vm, ...flags } }),
    });
  }
}

/** Messages of deleted announcements say nothing any more. */
function isShown({ body, announcements = [] }: ChatMessage): boolean {
  return (
    !body.some(({ type }) => type === MessageBlockType.AnnouncementMessageBlock) ||
    (announcements.length > 0 && announcements.every(({ status }) => status !== 'Deleted'))
  );
}

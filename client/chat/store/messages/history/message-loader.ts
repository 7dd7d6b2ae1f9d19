import { inject } from '@angular/core';

import { MessagesApi } from '@client/core/api/chat/messages-api';
import { Retries } from '@client/core/facade/retries';
import { Feedback } from '@client/core/feedback/feedback';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { LoggerService } from '@client/core/logging/logger.service';
import { MessageBlockType } from '@client/core/records/chat-enums';
import { ChatMessage, InternalChat } from '@client/core/records/chat-records';

import { ChatStore } from '../../chat-store';
import {
  JUMP_SIDE,
  MessagePageRequest,
  PAGE_SIZE,
  isRefusedForGood,
  joining,
  superseded,
  wasServed,
  withJumpServed,
  withPageFailed,
  withPageServed,
  withPageStarted,
  withoutFailure,
} from './message-cache';

export interface ChannelPageRequest {
  readonly channelId: string;
  readonly request: MessagePageRequest;
}

/** Fills the messages of a chat page by page, or around one message. */
export class MessageLoader {
  private readonly api = inject(MessagesApi);
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);
  /** The jump that is under way in each chat: an older one gives way to it. */
  private readonly jumps = new Map<string, symbol>();
  /** Scrolling asks for the same page again and again. */
  private readonly pages = new Map<string, Promise<void>>();
  private readonly retries = new Retries();

  constructor(
    private readonly store: ChatStore,
    /** The service no longer knows the chat. */
    private readonly onChatGone: (chatId: string) => void,
  ) {}

  /** Always resolves; a page that could not be had may be asked for again. */
  readonly loadMessagesForChannel = async ({ channelId, request }: ChannelPageRequest): Promise<void> => {
    const chat = this.store.chat(channelId);
    const state = this.store.channelState(channelId)();
    if (!chat || wasServed(state, request)) {
      return;
    }
    const key = JSON.stringify([channelId, state.cacheGeneration, request.items, request.timestampStart]);
    const page = this.pages.get(key) ?? this.loadPage(chat, request).finally(() => this.pages.delete(key));
    this.pages.set(key, page);
    await page;
  };

  /** Somebody asks once more for what couldn't be had, also where the service had refused it. */
  readonly loadFailedPageAgain = async (channelId: string): Promise<void> => {
    const { failedPage: request } = this.store.channelState(channelId)();
    if (request) {
      this.store.patchChannel(channelId, withoutFailure);
      await this.loadMessagesForChannel({ channelId, request });
    }
  };

  /** Starts over with the newest page. A jump that is under way gives way to it. */
  readonly reloadChannelFromLatest = async (chatId: string): Promise<void> => {
    this.jumps.delete(chatId);
    this.store.purgeMessages(chatId);
    await this.loadMessagesForChannel({ channelId: chatId, request: { items: PAGE_SIZE } });
  };

  /**
   * Catches up after a gap in the live connection. What is on screen stays until its successor is there;
   * whoever reads further up gets the surroundings of the message they are at.
   */
  readonly refreshChannel = async (chatId: string, readingMessageId?: string): Promise<void> => {
    const chat = this.store.chat(chatId);
    if (!chat) {
      return;
    }
    this.store.patchChannel(chatId, superseded);
    if (this.jumps.has(chatId)) {
      // It notices that its answer is too old, and asks again.
      return;
    }
    if (readingMessageId) {
      try {
        await this.jump(chat, readingMessageId, (target) => target);
        return;
      } catch (error) {
        if (!isHttpErrorResponse(error) || error.status !== 404) {
          // The rows stay; paging on from them fills the gap.
          return;
        }
        // Deleted meanwhile.
      }
    }
    await this.loadPage(chat, { items: PAGE_SIZE }, true);
  };

  /** The messages around one of them, in place of what the chat held. */
  readonly loadPageForMessage = async (chatId: string, messageId: string): Promise<void> => {
    const chat = this.store.chat(chatId);
    if (!chat) {
      return;
    }
    this.setJumping(chatId, true);
    this.store.purgeMessages(chatId);
    try {
      await this.jump(chat, messageId, (target) => ({
        ...target,
        vm: { ...target.vm, isScrollTarget: true },
      }));
    } catch (error) {
      this.completeMessageJump(chatId);
      this.feedback.showError('There was an error loading the message page.', error);
      // What was there before is gone.
      void this.loadMessagesForChannel({ channelId: chatId, request: { items: PAGE_SIZE } });
      throw error;
    }
  };

  /** The view has scrolled to the target, or given up. */
  readonly completeMessageJump = (chatId: string): void => this.setJumping(chatId, false);

  /** Marks a target that is loaded already. */
  readonly setQuickScrollTarget = (chatId: string, messageId: string): void =>
    this.setFlags(chatId, messageId, { isQuickScrollTarget: true });

  /** The highlight of the target has been shown. */
  readonly clearFlash = (chatId: string, messageId: string): void =>
    this.setFlags(chatId, messageId, { isScrollTarget: false, isQuickScrollTarget: false });

  private async loadPage(
    chat: InternalChat,
    request: MessagePageRequest,
    replacesRows = false,
  ): Promise<void> {
    const { items = PAGE_SIZE, timestampStart } = joining(this.store.channelState(chat.id)(), request);
    const stillWanted = this.startPage(chat.id);
    try {
      const page = await this.api.getInternalChatMessages(chat, timestampStart, items);
      if (!request.timestampStart) {
        this.retries.end(chat.id);
      }
      if (stillWanted()) {
        const isShort = page.length < Math.abs(items);
        this.store.patchChannel(chat.id, (state) =>
          withPageServed(
            state,
            { items: request.items, timestampStart: timestampStart && request.timestampStart },
            { messages: page.filter(isShown), isShort, replacesRows },
          ),
        );
      }
    } catch (error) {
      const status = (error as { status?: unknown } | undefined)?.status;
      this.logger.warn('[HalvioFacade] messages load failed', chat.id, status, request, error);
      if (stillWanted()) {
        this.store.patchChannel(chat.id, (state) =>
          withPageFailed(state, request, isRefusedForGood(status, request)),
        );
        if (!request.timestampStart) {
          // Nothing that could be scrolled asks for it again.
          this.retries.after(
            error,
            async () => {
              if (stillWanted()) {
                await this.loadMessagesForChannel({ channelId: chat.id, request });
              }
            },
            chat.id,
          );
        }
        if (status === 404) {
          this.onChatGone(chat.id);
        }
      }
    }
  }

  /** Asked again when something else than a newer jump emptied the cache meanwhile. */
  private async jump(
    chat: InternalChat,
    messageId: string,
    mark: (target: ChatMessage) => ChatMessage,
  ): Promise<void> {
    const thisJump = Symbol(messageId);
    this.jumps.set(chat.id, thisJump);
    const isNewest = () => this.jumps.get(chat.id) === thisJump;
    try {
      while (isNewest() && this.store.chat(chat.id) && !(await this.loadAround(chat, messageId, mark))) {
        // Once more.
      }
    } finally {
      if (isNewest()) {
        this.jumps.delete(chat.id);
      }
    }
  }

  /** False when the cache was emptied before the answer came. */
  private async loadAround(
    chat: InternalChat,
    messageId: string,
    mark: (target: ChatMessage) => ChatMessage,
  ): Promise<boolean> {
    const stillWanted = this.startPage(chat.id);
    try {
      const [older, target, newer] = await Promise.all([
        this.api.getPreviousMessages(chat, messageId, JUMP_SIDE),
        this.api.getInternalChatMessage(chat, messageId),
        this.api.getNextMessages(chat, messageId, JUMP_SIDE),
      ]);
      if (!stillWanted()) {
        return false;
      }
      this.store.patchChannel(chat.id, (state) =>
        withJumpServed(state, {
          messages: [...older, mark(target), ...newer].filter(isShown),
          reachesOldest: older.length < JUMP_SIDE,
          reachesNewest: newer.length < JUMP_SIDE,
        }),
      );
      return true;
    } catch (error) {
      if (!stillWanted()) {
        return false;
      }
      this.store.patchChannel(chat.id, (state) => withPageFailed(state, {}, false));
      throw error;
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

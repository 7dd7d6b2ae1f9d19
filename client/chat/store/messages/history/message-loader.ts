import { inject } from '@angular/core';

import { MessagesApi } from '@client/core/api/chat/messages-api';
import { Retries } from '@client/core/facade/retries';
import { Feedback } from '@client/core/feedback/feedback';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { LoggerService } from '@client/core/logging/logger.service';
import { MessageBlockType } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

import { showsDeleted } from '../../announcements/announcement-copies';
import { ChatStore } from '../../chat-store';
import { ShownMessage } from '../../shown-records';
import { StartChat } from '../../start-chat';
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
  /** Gets the page before it joins the other messages, which waits until this is done. */
  readonly prepare?: (page: readonly ShownMessage[]) => Promise<void>;
}

/** Fills the messages of a chat page by page, or around one message. */
export class MessageLoader {
  private readonly api = inject(MessagesApi);
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);
  /** The newest jump in each chat. An older one ends when it finds another one here. */
  private readonly jumps = new Map<string, symbol>();
  /** Pages that are being loaded: scrolling asks for the same one again and again. */
  private readonly pages = new Map<string, Promise<void>>();
  private readonly startChat = inject(StartChat);
  private readonly retries = new Retries();

  constructor(
    private readonly store: ChatStore,
    private readonly onArrival: (messages: readonly ShownMessage[]) => void,
    /** Called when the service no longer knows the chat. */
    private readonly onChatGone: (chatId: string) => void,
  ) {}

  /** Always resolves. A page that failed may be asked for again. */
  readonly loadMessagesForChannel = async ({
    channelId,
    request,
    prepare,
  }: ChannelPageRequest): Promise<void> => {
    const chat = this.store.chat(channelId);
    const state = this.store.channelState(channelId)();
    if (!chat || wasServed(state, request)) {
      return;
    }
    const key = JSON.stringify([channelId, state.cacheGeneration, request.items, request.timestampStart]);
    const page =
      this.pages.get(key) ?? this.loadPage(chat, request, prepare).finally(() => this.pages.delete(key));
    this.pages.set(key, page);
    await page;
  };

  /** Asks again for the page that failed, even when the service had refused it for good. */
  readonly loadFailedPageAgain = async (channelId: string): Promise<void> => {
    const { failedPage: request } = this.store.channelState(channelId)();
    if (request) {
      this.store.patchChannelState(channelId, withoutFailure);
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
   * Catches up after a gap in the live connection. The rows stay on screen until new ones arrive; whoever
   * reads older messages gets those around the one they are at, also when they have scrolled there only meanwhile.
   */
  readonly refreshChannel = async (
    chatId: string,
    readingId: () => string | undefined = () => undefined,
  ): Promise<void> => {
    const chat = this.store.chat(chatId);
    if (!chat) {
      return;
    }
    this.store.patchChannelState(chatId, superseded);
    if (this.jumps.has(chatId)) {
      // The jump that is under way notices that its answer is outdated, and asks again.
      return;
    }
    const readingMessageId = readingId();
    if (readingMessageId) {
      try {
        await this.jump(
          chat,
          () => readingId() ?? readingMessageId,
          (target) => target,
        );
        return;
      } catch (error) {
        if (!isHttpErrorResponse(error) || error.status !== 404) {
          // The rows stay. Loading further pages from them fills the gap.
          return;
        }
        // The message has been deleted meanwhile, so the newest page is loaded instead.
      }
    }
    await this.loadPage(chat, { items: PAGE_SIZE }, async (page) => {
      const now = readingId();
      if (now && now !== readingMessageId && !page.some(({ id }) => id === now)) {
        // This page is dropped then.
        await this.refreshChannel(chatId, readingId);
      }
    });
  };

  /**
   * Loads the messages around one of them, in place of what the chat held. `isQuiet` is for screens that tell of a
   * failure themselves.
   */
  readonly loadPageForMessage = async (
    chatId: string,
    messageId: string,
    { isQuiet = false } = {},
  ): Promise<void> => {
    const chat = this.store.chat(chatId);
    if (!chat) {
      return;
    }
    this.setJumping(chatId, true);
    this.store.purgeMessages(chatId);
    try {
      await this.jump(
        chat,
        () => messageId,
        (target) => ({ ...target, vm: { ...target.vm, isScrollTarget: true } }),
      );
    } catch (error) {
      this.completeMessageJump(chatId);
      if (isQuiet) {
        this.logger.warn('[HalvioFacade] message page load failed', chatId, messageId, error);
      } else {
        this.feedback.showError('There was an error loading the message page.', error);
      }
      // The jump has dropped the messages that were shown before, so the newest page has to replace them.
      void this.loadMessagesForChannel({ channelId: chatId, request: { items: PAGE_SIZE } });
      throw error;
    }
  };

  /** Called when the view has scrolled to the target, or given up. */
  readonly completeMessageJump = (chatId: string): void => this.setJumping(chatId, false);

  /** Marks a target that is loaded already. */
  readonly setQuickScrollTarget = (chatId: string, messageId: string): void =>
    this.setFlags(chatId, messageId, { isQuickScrollTarget: true });

  /** Called when the target's highlight has been shown. A jump that is under way still needs the mark of its own. */
  readonly clearFlash = (chatId: string, messageId: string): void => {
    if (!this.store.chat(chatId)?.isLoadingParticularMessage) {
      this.setFlags(chatId, messageId, { isScrollTarget: false, isQuickScrollTarget: false });
    }
  };

  private async loadPage(
    chat: InternalChat,
    request: MessagePageRequest,
    prepare?: ChannelPageRequest['prepare'],
  ): Promise<void> {
    const { items = PAGE_SIZE, timestampStart } = joining(this.store.channelState(chat.id)(), request);
    const ahead = timestampStart ? undefined : this.startChat.takePage(chat.id);
    const stillWanted = this.startPage(chat.id);
    try {
      const page =
        (ahead && (await ahead.messages)) ??
        (await this.api.getInternalChatMessages(chat, timestampStart, items));
      if (!request.timestampStart) {
        this.retries.end(chat.id);
      }
      await prepare?.(page);
      if (stillWanted()) {
        const isShort = page.length < Math.abs(items);
        const messages = page.filter(isShown);
        this.store.patchChannelState(chat.id, (state) =>
          withPageServed(
            state,
            { items: request.items, timestampStart: timestampStart && request.timestampStart },
            { messages, isShort },
          ),
        );
        this.onArrival(messages);
        if (ahead?.isOutdated) {
          void this.refreshChannel(chat.id);
        }
      }
    } catch (error) {
      const status = (error as { status?: unknown } | undefined)?.status;
      this.logger.warn('[HalvioFacade] messages load failed', chat.id, status, request, error);
      if (stillWanted()) {
        this.store.patchChannelState(chat.id, (state) =>
          withPageFailed(state, request, isRefusedForGood(status, request)),
        );
        if (!request.timestampStart) {
          // A first page can't be asked for again by scrolling, so it is tried again here.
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

  /**
   * Loads the messages around one of them. It asks again if the cache was emptied meanwhile, unless a newer
   * jump did that, and if the message is far from the one that is asked for by then.
   */
  private async jump(
    chat: InternalChat,
    messageId: () => string,
    mark: (target: ShownMessage) => ShownMessage,
  ): Promise<void> {
    const thisJump = Symbol();
    this.jumps.set(chat.id, thisJump);
    const isNewest = () => this.jumps.get(chat.id) === thisJump;
    try {
      while (isNewest() && this.store.chat(chat.id) && !(await this.loadAround(chat, messageId, mark))) {
        // The loop's condition does the work.
      }
    } finally {
      if (isNewest()) {
        this.jumps.delete(chat.id);
      }
    }
  }

  /** Gives false when the answer came too late. */
  private async loadAround(
    chat: InternalChat,
    messageId: () => string,
    mark: (target: ShownMessage) => ShownMessage,
  ): Promise<boolean> {
    const stillWanted = this.startPage(chat.id);
    const id = messageId();
    try {
      const [older, target, newer] = await Promise.all([
        this.api.getPreviousMessages(chat, id, JUMP_SIDE),
        this.api.getInternalChatMessage(chat, id),
        this.api.getNextMessages(chat, id, JUMP_SIDE),
      ]);
      if (!stillWanted()) {
        return false;
      }
      const around = [...older, mark(target), ...newer];
      if (!around.some((message) => message.id === messageId())) {
        this.store.patchChannelState(chat.id, superseded);
        return false;
      }
      const messages = around.filter(isShown);
      this.store.patchChannelState(chat.id, (state) =>
        withJumpServed(state, {
          messages,
          reachesOldest: older.length < JUMP_SIDE,
          reachesNewest: newer.length < JUMP_SIDE,
        }),
      );
      this.onArrival(messages);
      return true;
    } catch (error) {
      if (!stillWanted()) {
        return false;
      }
      this.store.patchChannelState(chat.id, (state) => withPageFailed(state, {}, false));
      throw error;
    }
  }

  /**
   * Notes that a page is under way. The returned function tells whether the cache is still the one that it
   * was asked for.
   */
  private startPage(chatId: string): () => boolean {
    this.store.patchChannelState(chatId, withPageStarted);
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

  private setFlags(chatId: string, messageId: string, flags: ShownMessage['vm']): void {
    this.store.applyToMessages(chatId, {
      type: 'changed',
      messageId,
      change: (message) => ({ ...message, vm: { ...message.vm, ...flags } }),
    });
  }
}

/** A message about announcements is hidden once one of them has been deleted. */
function isShown(message: ShownMessage): boolean {
  const isAboutThem = message.body.some(({ type }) => type === MessageBlockType.AnnouncementMessageBlock);
  return !isAboutThem || (!!message.announcements?.length && !showsDeleted(message));
}

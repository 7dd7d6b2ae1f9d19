import { inject, signal } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { InternalChatV1Api } from '@client/core/api/chat/internal-chat-v1-api';
import { Retries } from '@client/core/facade/retries';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { LoggerService } from '@client/core/logging/logger.service';
import { ChatTypes } from '@client/core/records/chat-enums';
import { InternalChat } from '@client/core/records/chat-records';

import { ChatStore } from '../chat-store';
import { LoadsById } from '../loads-by-id';
import { RefreshQueue } from '../members/refresh-queue';
import { ThreadSummaries } from '../messages/thread-summaries';
import { UnreadCounts } from '../reading/unread-counts';
import { withReceivedChats, withUntoldFields } from './chat-list';

type Found = InternalChat | 'gone';

/** Fetches chats that the list didn't bring: from a link, an event, a search result, or to browse them. */
export class ChatLoader {
  private readonly api = inject(InternalChatV1Api);
  private readonly logger = inject(LoggerService);
  private readonly loads = new LoadsById((pendingChannelIds) =>
    patchState(this.store.state, { pendingChannelIds }),
  );

  private readonly retries = new Retries();

  private readonly isLoadingPublic = signal(false);
  readonly loadingAvailableChannels = this.isLoadingPublic.asReadonly();

  constructor(
    private readonly store: ChatStore,
    private readonly unreads: UnreadCounts,
    private readonly threads: ThreadSummaries,
  ) {}

  /**
   * Ends once the chat is in the store, or can't be had now. One that is gone raises `ChannelArchived`; one that
   * the service couldn't give right now comes later.
   */
  readonly loadChannel = (chatId: string): Promise<void> =>
    this.store.chat(chatId) ? Promise.resolve() : this.loads.run(chatId, () => this.load(chatId));

  forgetLoads(): void {
    this.loads.forget();
    this.retries.endAll();
  }

  /** All public channels of the org, for browsing. */
  readonly loadAllPublicChannels = async (): Promise<void> => {
    this.isLoadingPublic.set(true);
    try {
      const belongs = this.store.generation.ofCommand();
      const channels = await this.api.getPublicChannels(true);
      if (belongs()) {
        this.store.updateChats((chats) => withReceivedChats(chats, channels));
      }
    } finally {
      this.isLoadingPublic.set(false);
    }
  };

  private readonly refreshes = new RefreshQueue(async (chatId) => {
    const before = this.store.chat(chatId);
    if (!before) {
      return;
    }
    const belongs = this.store.generation.ofCommand();
    try {
      const received = await this.api.getMyChannel(chatId);
      if (belongs() && this.store.chat(chatId) === before) {
        this.store.patchChat(chatId, (held) => withUntoldFields(received, held));
      } else if (belongs()) {
        // What has changed meanwhile may be missing in the answer.
        void this.refreshChannel(chatId);
      }
    } catch (error) {
      this.logger.error('[HalvioFacade] Failed to refresh channel', error);
    }
  });
  /** Reads a known chat again. */
  readonly refreshChannel = this.refreshes.run;

  private async load(chatId: string): Promise<void> {
    const belongs = this.store.generation.ofCommand();
    let own: Found;
    let found: Found;
    try {
      own = await this.ask(this.api.getMyChannel(chatId));
      found = own === 'gone' ? await this.ask(this.api.getPublicChannel(chatId, true)) : own;
    } catch (error) {
      if (belongs()) {
        this.retries.after(error, () => this.loadChannel(chatId), chatId);
      }
      return;
    }
    if (!belongs()) {
      return;
    }
    this.retries.end(chatId);
    if (found === 'gone') {
      this.store.raise('ChannelArchived', { channelId: chatId });
      return;
    }
    this.store.updateChats((chats) => withReceivedChats(chats, [found]));
    if (found === own) {
      void this.loadSurroundings(found);
    }
  }

  /** Their failures are told where they happen; the chat is usable without them. */
  private async loadSurroundings({ id, type, parentChannelId }: InternalChat): Promise<void> {
    await this.unreads.getChannelUnreadCount(id).catch(() => undefined);
    if (type === ChatTypes.Thread && parentChannelId) {
      await this.threads.ensureThreadSummary(parentChannelId, id);
    }
  }

  /** Only a clear "no" means that a chat is gone. */
  private async ask(request: Promise<InternalChat | undefined | null>): Promise<Found> {
    try {
      return (await request) ?? 'gone';
    } catch (error) {
      if (isHttpErrorResponse(error) && [403, 404].includes(error.status)) {
        return 'gone';
      }
      throw error;
    }
  }
}

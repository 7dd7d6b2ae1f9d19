import { Service, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServerEvents } from '@client/core/socket/server-events';
import { withMarked } from '@client/core/utils/marked-ids';

const NONE: ReadonlySet<string> = new Set();

/** The messages and chats that to-dos were made from, loaded as their cards ask for them. */
@Service()
export class TodosChatBridge {
  private readonly auth = inject(AuthFacade);
  private readonly data = inject(HalvioDataState);
  private readonly chats = inject(HalvioFacade);

  /** The messages and chats that can't be opened any more, by person. */
  private readonly unavailable = signal<ReadonlyMap<string, ReadonlySet<string>>>(new Map());
  /**
   * The messages and chats that were asked for, by person, so that one that can't be loaded isn't asked for all the
   * time.
   */
  private readonly asked = new Map<string, Promise<void>>();

  readonly referencedMessages = this.data.referencedMessageMap;
  readonly channelMap = this.data.channelMap;
  readonly unavailableChannelIds = computed(() => this.unavailable().get(this.personId()) ?? NONE);

  constructor() {
    this.chats.events.pipe(takeUntilDestroyed()).subscribe(({ type, payload }) => {
      if (type === 'ChannelArchived' || type === 'RemovedFromChannel') {
        this.mark(payload.channelId, true);
      }
    });
    inject(ServerEvents).on({
      InternalChatMembersAdded: ({ internalChatId, users }) => {
        if (users.some(({ id }) => id === this.auth.currentUserId())) {
          this.asked.delete(this.keyOf(internalChatId));
          this.mark(internalChatId, false);
        }
      },
    });
  }

  /** Loads a message, and its chat first, which tells how to read it. */
  async loadReferenceMessage(messageId: string, chatId: string): Promise<void> {
    await this.loadReferenceChannel(chatId);
    if (this.channelMap().has(chatId)) {
      await this.data.loadReferenceMessage(messageId, chatId);
    }
  }

  async loadReferenceChannel(chatId: string): Promise<void> {
    const key = this.keyOf(chatId);
    if (!this.channelMap().has(chatId) && !this.unavailableChannelIds().has(chatId)) {
      const loading = this.asked.get(key) ?? this.chats.loadChannel(chatId);
      this.asked.set(key, loading);
      await loading;
    }
  }

  private personId(): string {
    return this.auth.currentPersonId() ?? '';
  }

  private keyOf(chatId: string): string {
    return `${this.personId()}/${chatId}`;
  }

  private mark(chatId: string, isUnavailable: boolean): void {
    const ids = withMarked(this.unavailableChannelIds(), [chatId], isUnavailable);
    if (ids !== this.unavailableChannelIds()) {
      this.unavailable.update((all) => new Map(all).set(this.personId(), ids));
    }
  }
}

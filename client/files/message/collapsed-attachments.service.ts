/*
 * Keeps a list for each chat of the messages whose attachments are folded up, newest first, in a
 * signal, and writes each change to local storage as JSON. The first question about a chat reads
 * its stored list; after that the signal in memory is what readers see, and storage is only
 * written. Folding and unfolding both build a new list and hand it to one private method, which
 * sets the signal and then stores the same list.
 */
import { Service, Signal, WritableSignal, computed, signal } from '@angular/core';

import { BrowserStorageService } from '@client/core/storage/browser-storage.service';
import { ChatMessage } from '@common/protocol/chat-records';

interface CollapsedMessage {
  readonly messageId: string;
  readonly collapsedTime: string;
}

/**
 * When 50 messages are folded and one more is added at the front, the slice cuts the last one,
 * folded longest ago, and its files unfold again.
 */
const MOST_IN_CHANNEL = 50;

/** Remembers which messages have their files folded up, also after a reload. */
@Service()
export class CollapsedAttachmentsService {
  private readonly channels = new Map<
    string,
    { readonly list: WritableSignal<readonly CollapsedMessage[]>; readonly ids: Signal<ReadonlySet<string>> }
  >();

  isCollapsed({ chatId, id }: ChatMessage): boolean {
    return this.getCollapsedAttachmentsForChannel(chatId)().has(id);
  }

  toggle(message: ChatMessage): void {
    if (this.isCollapsed(message)) {
      this.expandAttachmentsForMessage(message.chatId, message.id);
    } else {
      this.collapseAttachmentsForMessage(message.chatId, message.id);
    }
  }

  getCollapsedAttachmentsForChannel(channelId: string): Signal<ReadonlySet<string>> {
    return this.of(channelId).ids;
  }

  collapseAttachmentsForMessage(channelId: string, messageId: string): void {
    const { list, ids } = this.of(channelId);
    // A message that is already folded keeps its place and time, so an id never gets added twice.
    if (!ids().has(messageId)) {
      const collapsed = { messageId, collapsedTime: new Date().toISOString() };
      this.store(channelId, [collapsed, ...list()].slice(0, MOST_IN_CHANNEL));
    }
  }

  expandAttachmentsForMessage(channelId: string, messageId: string): void {
    const { list, ids } = this.of(channelId);
    if (ids().has(messageId)) {
      this.store(
        channelId,
        list().filter((one) => one.messageId !== messageId),
      );
    }
  }

  private of(channelId: string) {
    let channel = this.channels.get(channelId);
    if (!channel) {
      // This creates a signal but sets none, so it may run while a template or a computed is being
      // evaluated, where Angular forbids writes.
      const list = signal(read(channelId));
      channel = { list, ids: computed(() => new Set(list().map(({ messageId }) => messageId))) };
      this.channels.set(channelId, channel);
    }
    return channel;
  }

  private store(channelId: string, collapsed: readonly CollapsedMessage[]): void {
    this.of(channelId).list.set(collapsed);
    BrowserStorageService.setLocalStorageItem(keyOf(channelId), JSON.stringify(collapsed));
  }
}

const keyOf = (channelId: string) => `${channelId}-collapsed-attachments`;

function read(channelId: string): readonly CollapsedMessage[] {
  try {
    const stored: unknown = JSON.parse(BrowserStorageService.getLocalStorageItem(keyOf(channelId)) ?? '[]');
    // Entries that are null or have no string as id are dropped, while the time isn't checked.
    // Text that isn't JSON ends in the catch and counts as an empty list.
    return Array.isArray(stored) ? stored.filter((one) => typeof one?.messageId === 'string') : [];
  } catch {
    return [];
  }
}

import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { ReadingApi } from '@client/core/api/chat/reading-api';
import { withEach } from '@client/core/facade/collection-state';
import { Command } from '@client/core/facade/commands';
import { Retries } from '@client/core/facade/retries';
import { ChatMessage, ChatThreadSummary } from '@common/protocol/chat-records';

import { ChatStore } from '../chat-store';
import { StoreCommands } from '../store-commands';
import { MessageWindow } from '../messages/history/message-window';
import { ReadInformation, isUnread } from './read-information';

/**
 * The time up to which a chat counts as read when a message is marked as unread. That is the time of the
 * message before it. If that one isn't loaded, it is the moment before the message itself.
 */
export function readMarkBefore(
  { messages, loadedAllMessages }: MessageWindow,
  messageId: string,
  chatCreatedDateTime?: string,
): string | undefined {
  const index = messages.entities.findIndex(({ id }) => id === messageId);
  const message = messages.entities[index];
  if (!message) {
    return undefined;
  }
  return (
    messages.entities[index - 1]?.createdDateTime ??
    (loadedAllMessages ? chatCreatedDateTime : undefined) ??
    justBefore(message)
  );
}

function justBefore({ createdDateTime }: ChatMessage): string {
  return new Date(Date.parse(createdDateTime) - 1).toISOString();
}

/** Moves the read marks of the signed-in person. The new counts come through the socket. */
export class ReadMarks {
  private readonly api = inject(ReadingApi);
  private readonly commands: StoreCommands;
  private readonly retries = new Retries();
  /** The latest mark of each chat that is still being sent. */
  private readonly moves = new Map<string, Promise<unknown>>();

  constructor(private readonly store: ChatStore) {
    this.commands = new StoreCommands(store);
  }

  readonly markAllChannelsAsRead = (): Promise<void> =>
    this.markRead(() => true, {
      send: () => this.api.markAllChannelsAsRead(),
      success: 'All channels marked as read.',
      failure: 'There was an error marking all channels as read.',
    });

  /** Marks a channel and its threads as read. */
  readonly markChannelAsRead = (chatId: string): Promise<void> =>
    this.markRead(({ id, parentChannelId }) => id === chatId || parentChannelId === chatId, {
      send: () => this.api.markChannelAsRead(chatId),
      success: 'Channel marked as read.',
      failure: 'There was an error marking the channel as read.',
    });

  readonly markAllThreadsAsRead = async (channelId: string): Promise<void> => {
    const threads = this.store.channelState(channelId)().threadSummaries.entities;
    if (!this.store.chat(channelId) || threads.length === 0) {
      return;
    }
    const now = new Date().toISOString();
    // The service's clock may be ahead: a message can have a later time than this machine shows.
    const timeOf = ({ lastMessage }: ChatThreadSummary) =>
      lastMessage && lastMessage.createdDateTime > now ? lastMessage.createdDateTime : now;
    await this.commands.works({
      send: () =>
        Promise.all(threads.map((thread) => this.api.setLastReadTimestamp(thread.id, timeOf(thread)))),
      success: 'All threads marked as read successfully.',
      failure: 'There was an error marking all threads as read.',
    });
  };

  readonly markAsUnread = async (messageId: string, chatId: string): Promise<void> => {
    const chat = this.store.chat(chatId);
    // The first message of a thread may be too old to be loaded in its channel, but is held as a reference.
    const quoted = this.store.state.referenceMessages().entityMap.get(messageId);
    const mark =
      chat &&
      (readMarkBefore(this.store.channelState(chatId)(), messageId, chat.createdDateTime) ??
        (quoted?.userId && justBefore(quoted)));
    if (mark) {
      await this.commands.works({
        send: () => this.move(chatId, mark),
        success: 'Message marked as unread successfully.',
        failure: 'There was an error marking the message as unread.',
      });
    }
  };

  /**
   * Moves the read mark forward, never back, since views call this for whatever comes into sight. They call it only
   * once, so a mark that fails is sent again here, unless the person has moved it meanwhile.
   */
  readonly setLastReadTimestamp = async (chatId: string, time: string): Promise<void> => {
    const markOf = () => this.store.state.unreads().entityMap.get(chatId)?.lastReadDateTime;
    const before = markOf();
    if (before && time <= before) {
      return;
    }
    const belongs = this.store.generation.ofCommand();
    try {
      await this.move(chatId, time);
      this.retries.end(chatId);
    } catch (error) {
      const again = async () => {
        if (belongs() && markOf() === before) {
          await this.setLastReadTimestamp(chatId, time);
        }
      };
      this.retries.after(error, again, chatId);
      throw error;
    }
  };

  /** Called when the connection is back: sends marks that have failed at once. */
  readonly catchUp = (): void => this.retries.hurry();

  /**
   * Sends a mark after the one before it, which could arrive later otherwise and undo it. Of those that wait, only the
   * last one counts.
   */
  private move(chatId: string, time: string): Promise<unknown> {
    const belongs = this.store.generation.ofCommand();
    const isLatest = () => this.moves.get(chatId) === move;
    const send = () => this.api.setLastReadTimestamp(chatId, time);
    const before = this.moves.get(chatId);
    const move: Promise<unknown> = before
      ? before.catch(() => undefined).then(() => (isLatest() && belongs() ? send() : undefined))
      : send();
    this.moves.set(chatId, move);
    const end = () => isLatest() && this.moves.delete(chatId);
    move.then(end, end);
    return move;
  }

  private async markRead(
    isMeant: (information: ReadInformation) => boolean,
    command: Command,
  ): Promise<void> {
    const unread = this.store.state.unreads().entities.filter((one) => isUnread(one) && isMeant(one));
    if (unread.length > 0) {
      await this.commands.works({ ...command, done: () => this.clearUnreadCounts(unread) });
    }
  }

  /** Sets counts to zero, except those that have changed since: they are about newer messages. */
  private clearUnreadCounts(read: readonly ReadInformation[]): void {
    const lastReadDateTime = new Date().toISOString();
    const known = new Set(read);
    patchState(this.store.state, ({ unreads }) => ({
      unreads: withEach(unreads, (information) =>
        known.has(information)
          ? { ...information, lastReadDateTime, unreadMessageCount: 0, unreadMentionCount: 0 }
          : information,
      ),
    }));
  }
}

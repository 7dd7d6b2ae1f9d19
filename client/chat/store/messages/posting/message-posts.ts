import { inject } from '@angular/core';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { MessagesApi, NewMessage } from '@client/core/api/chat/messages-api';
import { isTransientFailure } from '@client/core/http/http-errors';
import { AsSender, Senders } from '@client/core/http/senders';
import { ChatMessage } from '@common/protocol/chat-records';

import { ChatStore } from '../../chat-store';
import { SentMessage, missingOf } from './arrivals';
import { askBriefly } from './ask-briefly';

/** A message that waits until those before it are sent. */
interface Post {
  readonly chat: ChatReference;
  readonly message: NewMessage;
  readonly userId: string | undefined;
  readonly asSender: AsSender;
}

interface Sending extends SentMessage {
  readonly chatId: string;
  readonly message: NewMessage;
}

/** Compares files as well: the same words with another file are another message. */
function isSameMessage(a: NewMessage, b: NewMessage): boolean {
  const contentOf = ({ body, fileIds, libraryFileIds }: NewMessage) =>
    JSON.stringify([body, fileIds, libraryFileIds]);
  return contentOf(a) === contentOf(b);
}

/**
 * Brings messages to the service: in the order in which they were written, each once, and in the name of whoever
 * wrote it.
 */
export class MessagePosts {
  private readonly api = inject(MessagesApi);
  private readonly senders = inject(Senders);

  /** The latest message that is being sent to each chat; the next one waits for it. */
  private readonly underWay = new Map<string, Promise<unknown>>();
  /** Messages that have arrived but that the store doesn't show yet. */
  private arrived: readonly Sending[] = [];
  /** Messages that got no answer and weren't found in their chat. They may still arrive. */
  private doubtful: readonly Sending[] = [];

  constructor(private readonly store: ChatStore) {}

  /** Sends a message after those that are still on their way to the same chat. */
  async send(chat: ChatReference, message: NewMessage, isSentAgain = false): Promise<void> {
    const post = { chat, message, userId: this.senders.current().userId, asSender: this.senders.fixed() };
    const before = this.underWay.get(chat.id) ?? Promise.resolve();
    const sent = before.then(() => this.deliver(post, isSentAgain));
    const settled = sent.catch(() => undefined);
    this.underWay.set(chat.id, settled);
    await sent;
  }

  /** Whether a message has arrived that an earlier page had sent without getting an answer. */
  async hasArrived(chat: ChatReference, body: NewMessage['body'], after: string): Promise<boolean> {
    const { userId } = this.senders.current();
    const post = { chat, message: { body }, userId, asSender: this.senders.fixed() };
    const sending = { chatId: chat.id, message: post.message, userId, body, after };
    const isThere = await this.isThere(post, sending);
    if (isThere) {
      this.arrived = [...this.arrived, sending];
    }
    return isThere;
  }

  /** The time of the newest message in a chat, where the store shows it. */
  newestKnownTime(chatId: string): string | undefined {
    const { messages, hasNewerMessagesToLoad, loadedAllMessages } = this.store.channelState(chatId)();
    const newest = messages.entities.at(-1)?.createdDateTime;
    return hasNewerMessagesToLoad ? undefined : (newest ?? (loadedAllMessages ? '' : undefined));
  }

  private async deliver(post: Post, isSentAgain: boolean): Promise<void> {
    const former = this.doubtful.find(
      ({ chatId, userId, message }) =>
        chatId === post.chat.id && userId === post.userId && isSameMessage(message, post.message),
    );
    // Only a text that is sent again unchanged can be the one that has arrived; the same words written anew
    // are another message.
    const arrived = former && isSentAgain && (await this.look(post, former)) ? former : undefined;
    this.doubtful = this.doubtful.filter((one) => one !== former);
    if (arrived) {
      this.arrived = [...this.arrived, arrived];
      return;
    }
    const { chat, message, userId, asSender } = post;
    const { body } = message;
    const after = await this.newestTime(post).catch(() => undefined);
    if (after === undefined) {
      // Without this time, a lost answer couldn't be told from older messages later. It is sent all the same:
      // some people may write where they can't read.
      await asSender(() => this.api.postChatMessage(chat, message));
      return;
    }
    const sending = { chatId: chat.id, message, userId, body, after };
    try {
      await asSender(() => this.api.postChatMessage(chat, message));
    } catch (error) {
      if (!isTransientFailure(error) || !(await this.isThere(post, sending))) {
        throw error;
      }
    }
    this.arrived = [...this.arrived, sending];
  }

  /** After a request without an answer: whether the message has arrived nevertheless. */
  private async isThere(post: Post, sending: Sending): Promise<boolean> {
    const isThere = await this.look(post, sending).catch(() => false);
    if (!isThere) {
      this.doubtful = [...this.doubtful, sending];
    }
    return isThere;
  }

  private async look(post: Post, sending: Sending): Promise<boolean> {
    const earlier = this.arrived.filter(({ chatId }) => chatId === post.chat.id);
    const newest = await askBriefly(() => this.newestMessages(post));
    return !missingOf([...earlier, sending], newest).includes(sending);
  }

  private newestMessages({ chat, asSender }: Post): Promise<readonly ChatMessage[]> {
    return asSender(() => this.api.getNewestMessages(chat));
  }

  /** The time of the newest message in the chat before this one is sent. */
  private async newestTime(post: Post): Promise<string> {
    const { id } = post.chat;
    const known =
      this.newestKnownTime(id) === undefined
        ? await this.newestMessages(post)
        : this.store.channelState(id)().messages.entities;
    const here = this.arrived.filter(({ chatId }) => chatId === id);
    const hidden = missingOf(here, known);
    this.arrived = this.arrived.filter((one) => one.chatId !== id || hidden.includes(one));
    return known.reduce((newest, { createdDateTime: time }) => (time > newest ? time : newest), '');
  }
}

import { inject } from '@angular/core';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { MessagesApi, NewMessage } from '@client/core/api/chat/messages-api';
import { isTransientFailure } from '@client/core/http/http-errors';
import { AsSender, Senders } from '@client/core/http/senders';
import { ChatMessage } from '@client/core/records/chat-records';

import { ChatStore } from '../../chat-store';
import { SentMessage, missingOf } from './arrivals';
import { askBriefly } from './ask-briefly';

/** A message in its turn. */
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

/** The same words with another file are another message. */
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

  /** The latest message on its way to each chat. */
  private readonly underWay = new Map<string, Promise<unknown>>();
  /** They have arrived, but the store doesn't show them yet. */
  private arrived: readonly Sending[] = [];
  /** They got no answer, and nobody has seen them arrive. They may still do so. */
  private doubtful: readonly Sending[] = [];

  constructor(private readonly store: ChatStore) {}

  /** A message that is slow to arrive isn't overtaken by the next one. */
  async send(chat: ChatReference, message: NewMessage, isSentAgain = false): Promise<void> {
    const post = { chat, message, userId: this.senders.current().userId, asSender: this.senders.fixed() };
    const before = this.underWay.get(chat.id) ?? Promise.resolve();
    const sent = before.then(() => this.deliver(post, isSentAgain));
    const settled = sent.catch(() => undefined);
    this.underWay.set(chat.id, settled);
    await sent;
  }

  /** For one that an earlier page has sent without learning what became of it. */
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
    // Who writes the same words anew means another message.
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
      // Nobody could tell it from older ones afterwards. But people can write also where nothing can be read.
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

  /** The answer was lost, but perhaps not the message. */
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

  /** Of what is in the chat before the message. */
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

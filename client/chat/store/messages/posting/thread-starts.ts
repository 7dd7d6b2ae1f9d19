import { inject } from '@angular/core';

import { ChatsApi, NewThread } from '@client/core/api/chat/chats-api';
import { MessagesApi } from '@client/core/api/chat/messages-api';
import { isTransientFailure } from '@client/core/http/http-errors';
import { withRetry } from '@client/core/http/retry-context';
import { AsSender, Senders } from '@client/core/http/senders';
import { LeaveGuard } from '@client/core/window/leave-guard';
import { ChatTypes } from '@common/protocol/chat-enums';

import { ChatStore } from '../../chat-store';
import { missingOf } from './arrivals';
import { askBriefly } from './ask-briefly';

/**
 * Starts threads. A request that is repeated blindly would post the first message twice into the same thread.
 */
export class ThreadStarts {
  private readonly chats = inject(ChatsApi);
  private readonly messages = inject(MessagesApi);
  private readonly senders = inject(Senders);
  private readonly leaving = inject(LeaveGuard);

  constructor(private readonly store: ChatStore) {}

  /**
   * Resolves to the thread's id. `isSentAgain` says that its first message came back before, although it may
   * have arrived.
   */
  start(thread: NewThread, isSentAgain = false): Promise<string | undefined> {
    return this.leaving.during(this.startOnce(thread, isSentAgain, this.senders.fixed()));
  }

  private async startOnce(
    thread: NewThread,
    isSentAgain: boolean,
    asSender: AsSender,
  ): Promise<string | undefined> {
    const started = isSentAgain && (await this.find(thread, asSender));
    if (started) {
      return started;
    }
    try {
      return await asSender(() => this.chats.threads.post(thread));
    } catch (error) {
      const id = isTransientFailure(error) && (await this.find(thread, asSender).catch(() => undefined));
      if (id) {
        return id;
      }
      throw error;
    }
  }

  /** The thread on the message, if its first message has arrived there. */
  private async find(
    { parentChannelId, parentMessageId, initialMessage }: NewThread,
    asSender: AsSender,
  ): Promise<string | undefined> {
    const { userId } = asSender(() => this.senders.current());
    const channel = this.store.chat(parentChannelId) ?? { id: parentChannelId };
    const { childThreadId: id } = await askBriefly(() =>
      asSender(() => this.messages.getInternalChatMessage(channel, parentMessageId, withRetry(false))),
    );
    if (!id || !initialMessage) {
      return id ?? undefined;
    }
    const written = await askBriefly(() =>
      asSender(() => this.messages.getNewestMessages({ id, type: ChatTypes.Thread })),
    );
    const first = { userId, body: initialMessage.body, after: '' };
    return missingOf([first], written).length === 0 ? id : undefined;
  }
}

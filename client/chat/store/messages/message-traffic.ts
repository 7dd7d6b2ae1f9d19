import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServerEventHandlers } from '@client/core/socket/server-events';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ServerEventOf } from '@common/protocol/server-event';

import { ChatStore } from '../chat-store';
import { ChatChanges } from '../chats/chat-changes';
import { ShownMessage } from '../shown-records';
import { MessageCopies } from './message-copies';
import { edited, withReaction, withoutReaction } from './message-events';
import { PinnedMessages } from './pinned-messages';
import { ThreadSummaries } from './thread-summaries';
import { Typing } from './typing';
import { UploadReports } from './files/upload-reports';

/** Follows what everybody does with messages. */
export class MessageTraffic {
  private readonly auth = inject(AuthFacade);
  private readonly users = inject(UsersFacade);

  constructor(
    private readonly store: ChatStore,
    private readonly copies: MessageCopies,
    private readonly threads: ThreadSummaries,
    private readonly pins: PinnedMessages,
    private readonly uploads: UploadReports,
    private readonly typing: Typing,
    private readonly chats: ChatChanges,
    private readonly onArrival: (messages: readonly ShownMessage[]) => void,
  ) {}

  readonly socketHandlers: ServerEventHandlers = {
    MessagePostedV2: (event) => this.onPosted(event),
    TeamChatMessageDeleted: ({ chatId, messageId }) => this.copies.remove(chatId, messageId),
    TeamChatMessageReactionAdded: ({ chatId, messageId, principalUserId: userId, ...reaction }) => {
      if (userId) {
        this.copies.change(chatId, messageId, withReaction({ ...reaction, userId }));
      }
    },
    TeamChatMessageReactionRemoved: ({ chatId, messageId, principalUserId: userId, emoji }) => {
      if (userId) {
        this.copies.change(chatId, messageId, withoutReaction({ emoji, userId }));
      }
    },
    MessagePinned: ({ chatId, messageId, pinnedByUserId, pinnedDateTime }) => {
      const pin = { pinnedByUserId, pinnedDateTime };
      this.copies.change(chatId, messageId, (message) => ({ ...message, ...pin }));
      return this.pins.add(chatId, messageId, pin);
    },
    MessageUnpinned: ({ chatId, messageId }) => {
      this.copies.change(chatId, messageId, (message) => ({
        ...message,
        pinnedByUserId: undefined,
        pinnedDateTime: undefined,
      }));
      this.pins.remove(chatId, messageId);
    },
  };

  private onPosted({ orgId, chatType, message: posted }: ServerEventOf<'MessagePostedV2'>): void {
    if (orgId !== this.auth.currentOrgId()) {
      return;
    }
    if (posted.userId) {
      this.users.loadUsersByIds([posted.userId]);
    }
    const { id, chatId, editedDateTime } = posted;
    if (editedDateTime) {
      const { body, childThreadId } = posted;
      this.copies.change(chatId, id, edited({ body, childThreadId }, editedDateTime));
      return;
    }
    const held = this.store.message(chatId, id);
    if (held?.editedDateTime) {
      // This copy is older than the edit.
      return;
    }
    const message = this.uploads.applyTo(posted, held);
    const parentId = this.store.parentIdOf(chatId);
    if (parentId) {
      this.noteReply(parentId, message);
    }
    this.chats.showAgain(parentId ?? chatId);
    // A known thread may belong to a direct message that was hidden here.
    const missingId = [chatId, parentId].find((one) => one && !this.store.chat(one));
    if (missingId) {
      this.store.raise('AddedToChannel', { channelId: missingId, channelType: chatType });
    }
    if (missingId === chatId) {
      return;
    }
    this.typing.stopped(posted.userId, chatId);
    // When a thread is started on a message, the message comes again. Its other copies, as a quote or a pin,
    // have to follow.
    this.copies.change(chatId, id, ({ vm }) => ({ ...message, vm }));
    this.store.applyToMessages(chatId, { type: 'posted', message });
    this.onArrival([message]);
  }

  private noteReply(parentId: string, reply: ShownMessage): void {
    const parent = this.store.channelState(parentId)();
    if (parent.threadSummaries.entityMap.has(reply.chatId)) {
      this.copies.setThreadLatestMessage(reply);
    } else if (parent.loadedSomeMessages) {
      void this.threads.ensureThreadSummary(parentId, reply.chatId);
    }
  }
}

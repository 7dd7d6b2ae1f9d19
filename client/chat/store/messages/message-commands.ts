import { inject } from '@angular/core';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { ChatsApi } from '@client/core/api/chat/chats-api';
import { MessagesApi, NewMessage } from '@client/core/api/chat/messages-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { LeaveGuard } from '@client/core/window/leave-guard';
import { ChatMessage } from '@common/protocol/chat-records';

import { ChatStore } from '../chat-store';
import { StoreCommands } from '../store-commands';
import { withoutFile } from './files/attachments';
import { MessageCopies } from './message-copies';
import { edited, withReaction, withoutReaction } from './message-events';
import { MessageLoader } from './history/message-loader';
import { MessagePosts } from './posting/message-posts';

export interface PostedMessage {
  readonly chatId: string;
  readonly message: Omit<NewMessage, 'forceNotification'>;
  readonly forceNotification?: boolean;
  /** Whether the message failed before and is sent again unchanged. */
  readonly isSentAgain?: boolean;
}

/**
 * What people do with single messages. Nothing changes before the service has accepted it; a failure is
 * shown in a toast and thrown, so that the text can be given back.
 */
export class MessageCommands {
  private readonly api = inject(MessagesApi);
  private readonly chats = inject(ChatsApi);
  private readonly auth = inject(AuthFacade);
  private readonly commands: StoreCommands;
  private readonly leaving = inject(LeaveGuard);
  private readonly posts: MessagePosts;

  constructor(
    private readonly store: ChatStore,
    private readonly copies: MessageCopies,
    private readonly loader: MessageLoader,
  ) {
    this.commands = new StoreCommands(store);
    this.posts = new MessagePosts(store);
  }

  readonly postMessage = async ({
    chatId,
    message,
    forceNotification,
    isSentAgain,
  }: PostedMessage): Promise<void> => {
    const belongs = this.store.generation.ofCommand();
    const chat = this.store.chat(chatId) ?? { id: chatId };
    const { cacheGeneration } = this.store.channelState(chatId)();
    await this.commands.run({
      send: () => this.posts.send(chat, { ...message, forceNotification }, isSentAgain),
      failure: 'There was an error sending this message.',
    });
    // A person who writes while reading old messages wants to see the new one, unless they have jumped elsewhere
    // meanwhile.
    const now = this.store.channelState(chatId)();
    if (belongs() && now.hasNewerMessagesToLoad && now.cacheGeneration === cacheGeneration) {
      await this.loader.reloadChannelFromLatest(chatId);
    }
  };

  /** Whether a text that an earlier page has sent has reached the service. */
  readonly hasArrived = (chatId: string, body: NewMessage['body'], after: string): Promise<boolean> =>
    this.posts.hasArrived(this.store.chat(chatId) ?? { id: chatId }, body, after);

  readonly newestKnownTime = (chatId: string): string | undefined => this.posts.newestKnownTime(chatId);

  readonly editMessage = (chatId: string, message: ChatMessage): Promise<void> =>
    this.leaving.during(
      this.commands.runOnChat(chatId, {
        on: [message.id],
        send: (chat) => this.api.editMessage(chat, message),
        failure: 'There was an error editing your message. Please try again.',
        done: (saved) => {
          const time = saved?.editedDateTime ?? new Date().toISOString();
          const edit = edited({ body: message.body }, time);
          // The event may have come first, perhaps with a later edit: changing it again would draw it anew.
          this.copies.change(chatId, message.id, (held) =>
            (held.editedDateTime ?? '') < time ? edit(held) : held,
          );
        },
      }),
    );

  readonly deleteMessage = (chatId: string, messageId: string): Promise<void> =>
    this.commands.runOnChat(chatId, {
      on: [messageId],
      send: (chat) => this.api.deleteMessage(chat, messageId),
      success: 'Message deleted successfully',
      failure: 'There was an error deleting your message. Please try again.',
      done: () => this.copies.remove(chatId, messageId),
    });

  readonly pinMessage = (chatId: string, messageId: string): Promise<void> =>
    this.commands.runOnChat(chatId, {
      send: (chat) => this.api.pinMessage(chat, messageId),
      success: 'Message pinned successfully.',
      failure: 'There was an error pinning the message. Please try again.',
    });

  readonly unpinMessage = (chatId: string, messageId: string): Promise<void> =>
    this.commands.runOnChat(chatId, {
      send: (chat) => this.api.unpinMessage(chat, messageId),
      success: 'Message unpinned successfully.',
      failure: 'There was an error unpinning the message. Please try again.',
    });

  readonly addReaction = (
    chatId: string,
    messageId: string,
    emoji: string,
    emojiGroupTimestamp?: string,
  ): Promise<void> =>
    this.commands.runOnChat(chatId, {
      send: (chat) => this.api.addReaction(chat, messageId, emoji, emojiGroupTimestamp),
      failure: 'There was an error adding a reaction.',
      done: () => {
        const reaction = { emoji, emojiGroupTimestamp, userId: this.auth.currentUserId() ?? '' };
        this.copies.change(chatId, messageId, withReaction(reaction));
      },
    });

  readonly removeReaction = (chatId: string, messageId: string, emoji: string): Promise<void> =>
    this.commands.runOnChat(chatId, {
      send: (chat) => this.api.removeReaction(chat, messageId, emoji),
      failure: 'There was an error removing a reaction.',
      done: () => {
        const userId = this.auth.currentUserId() ?? '';
        this.copies.change(chatId, messageId, withoutReaction({ emoji, userId }));
      },
    });

  /**
   * Shows no toast, since the view with the file reports failures. A file that the service no longer has is
   * removed here, too.
   */
  readonly removeMessageAttachment = async (
    chat: ChatReference,
    messageId: string,
    fileId: string,
  ): Promise<void> => {
    const belongs = this.store.generation.ofCommand();
    const remove = () => belongs() && this.copies.change(chat.id, messageId, withoutFile(fileId));
    try {
      await this.api.removeMessageAttachment(chat, messageId, fileId);
      remove();
    } catch (error) {
      if (isHttpErrorResponse(error) && error.status === 404) {
        remove();
      }
      throw error;
    }
  };

  readonly postUserTyping = async (chatId: string): Promise<void> => {
    await this.chats.postUserIsTyping(chatId);
  };
}

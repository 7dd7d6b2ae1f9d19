import { HttpContext } from '@angular/common/http';
import { Service, inject } from '@angular/core';

import { ChatMessage, MessageBlock } from '@common/protocol/chat-records';

import { BaseApiService } from '../../http/base-api.service';
import { withRetry } from '../../http/retry-context';
import { LoggerService } from '../../logging/logger.service';
import { path } from '../path';
import { ChatReference, chatPath, messagePath, ownChatPath } from './chat-paths';
import { messagePageQuery } from './message-page-query';

export interface NewMessage {
  readonly body: readonly MessageBlock[];
  readonly replyToMessageId?: string;
  /** Files whose upload is complete. */
  readonly fileIds?: readonly string[];
  /** Notifies people who have muted the chat as well. */
  readonly forceNotification?: boolean;
  readonly libraryFileIds?: readonly string[];
}

/** The REST client of messages, with their reactions and pins. */
@Service()
export class MessagesApi extends BaseApiService {
  private readonly logger = inject(LoggerService);

  constructor() {
    super('api', 2);
  }

  /**
   * Without a cursor the newest messages. With one, `count` says how many: older than the cursor if it is
   * negative, newer if it is positive. If fewer come, there are no more.
   */
  getInternalChatMessages(chat: ChatReference, cursor?: string, count?: number): Promise<ChatMessage[]> {
    const { params, clampedCursor } = messagePageQuery(cursor, count);
    if (clampedCursor) {
      this.logger.error('[MessagesApi] out-of-range message cursor clamped', cursor, clampedCursor);
    }
    return this.get(`${chatPath(chat)}/messages`, { params });
  }

  /** Sends the request only once: its callers repeat it themselves, since they can't wait long. */
  getNewestMessages(chat: ChatReference): Promise<ChatMessage[]> {
    const { params } = messagePageQuery();
    return this.get(`${chatPath(chat)}/messages`, { params, context: withRetry(false) });
  }

  getInternalChatMessage(
    chat: ChatReference,
    messageId: string,
    context?: HttpContext,
  ): Promise<ChatMessage> {
    return this.get(messagePath(chat, messageId), { context });
  }

  getPreviousMessages(chat: ChatReference, messageId: string, take = 24): Promise<ChatMessage[]> {
    return this.get(`${messagePath(chat, messageId)}/previous`, { params: { take } });
  }

  getNextMessages(chat: ChatReference, messageId: string, take = 24): Promise<ChatMessage[]> {
    return this.get(`${messagePath(chat, messageId)}/next`, { params: { take } });
  }

  /** The new message comes back through the socket. */
  postChatMessage(chat: ChatReference, { libraryFileIds, ...message }: NewMessage): Promise<unknown> {
    const body = libraryFileIds?.length ? { ...message, libraryFileIds } : message;
    return this.post(`${chatPath(chat)}/messages`, body);
  }

  /** Gives the message as it is now, if the service tells. */
  editMessage(chat: ChatReference, message: ChatMessage): Promise<ChatMessage | null> {
    return this.put(messagePath(chat, message.id), message);
  }

  deleteMessage(chat: ChatReference, messageId: string): Promise<unknown> {
    return this.delete(messagePath(chat, messageId));
  }

  removeMessageAttachment(chat: ChatReference, messageId: string, attachmentId: string): Promise<unknown> {
    return this.delete(messagePath(chat, messageId) + path`/attachments/${attachmentId}`);
  }

  addReaction(
    chat: ChatReference,
    messageId: string,
    emoji: string,
    emojiGroupTimestamp?: string,
  ): Promise<unknown> {
    return this.put(`${messagePath(chat, messageId)}/reactions`, { emoji, emojiGroupTimestamp });
  }

  removeReaction(chat: ChatReference, messageId: string, emoji: string): Promise<unknown> {
    return this.delete(messagePath(chat, messageId) + path`/reactions?emoji=${emoji}`);
  }

  pinMessage(chat: ChatReference, messageId: string): Promise<unknown> {
    return this.post(`${messagePath(chat, messageId)}/pin`, {});
  }

  unpinMessage(chat: ChatReference, messageId: string): Promise<unknown> {
    return this.delete(`${messagePath(chat, messageId)}/pin`);
  }

  /** The latest pins first. */
  getPinnedMessages(chat: ChatReference, skip = 0, top = 50): Promise<ChatMessage[]> {
    const params = { $top: top, $skip: skip, $orderBy: 'PinnedDateTime desc' };
    return this.get(`${ownChatPath(chat)}/pinnedmessages`, { params });
  }
}

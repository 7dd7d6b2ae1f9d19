import { ChatSocketMessage } from '@client/core/records/chat-socket-events';

/** The socket message of one type. */
export type ChatSocketMessageOf<Type extends ChatSocketMessage['type']> = Extract<
  ChatSocketMessage,
  { type: Type }
>;

/**
 * What one part of the store does with the socket's messages, by their type. Each type belongs to one part.
 * Whatever is about a chat, message or space that the store doesn't hold is passed over, unless the part says
 * otherwise.
 */
export type ChatSocketHandlers = {
  readonly [Type in ChatSocketMessage['type']]?: (message: ChatSocketMessageOf<Type>) => unknown;
};

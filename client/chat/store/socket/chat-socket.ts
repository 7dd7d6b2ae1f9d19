import { CallSocketMessage } from '@common/protocol/call-records';
import { ChatSocketMessage } from '@common/protocol/chat-socket-events';

type HeardMessage = ChatSocketMessage | CallSocketMessage;

/** The socket message of one type. */
export type ChatSocketMessageOf<Type extends HeardMessage['type']> = Extract<HeardMessage, { type: Type }>;

/**
 * What one part of the store does with the socket's messages, by their type. Each type belongs to one part.
 * Whatever is about a chat, message or space that the store doesn't hold is passed over, unless the part says
 * otherwise.
 */
export type ChatSocketHandlers = {
  readonly [Type in HeardMessage['type']]?: (message: ChatSocketMessageOf<Type>) => unknown;
};

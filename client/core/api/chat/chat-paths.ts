import { ChatTypes } from '@common/protocol/chat-enums';

import { path } from '../path';

export const CHATS = 'v1/orgs/[org]/internalchats';
export const OWN_CHATS = 'v1/orgs/[org]/user/internalchats';

export const OPEN = "Status ne 'Archived'";
export const WITH_ACCESS = 'Memberships,UserGroups';

/** What a request needs to know of a chat. Each `InternalChat` is one. */
export interface ChatReference {
  readonly id: string;
  readonly type?: ChatTypes;
  readonly spaceId?: string;
  /** The channel or conversation that a thread belongs to. */
  readonly parentChannelId?: string;
}

/** Channels lie in a space; direct messages, threads and the rest belong to the org alone. */
export function isChannel({ type }: Pick<ChatReference, 'type'>): boolean {
  return type === ChatTypes.Public || type === ChatTypes.Private;
}

export const spacePath = (spaceId: string) => path`v1/orgs/[org]/spaces/${spaceId}`;

export function channelPath(channel: Pick<ChatReference, 'id' | 'spaceId'>): string {
  return spacePath(channel.spaceId ?? '') + path`/channels/${channel.id}`;
}

/** The path below which a chat has its lists, new messages and files. */
export function chatPath(chat: ChatReference): string {
  return isChannel(chat) ? channelPath(chat) : path`v1/orgs/[org]/internalchats/${chat.id}`;
}

/** The path for what the signed-in person does with single messages and pins. */
export function ownChatPath(chat: ChatReference): string {
  return isChannel(chat) ? channelPath(chat) : path`v1/orgs/[org]/user/internalchats/${chat.id}`;
}

export function messagePath(chat: ChatReference, messageId: string): string {
  return ownChatPath(chat) + path`/messages/${messageId}`;
}

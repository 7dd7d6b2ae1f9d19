import { CollectionState, withEach, withMerged } from '@client/core/facade/collection-state';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatMembership } from '@common/protocol/chat-records';

import { ShownChat } from '../shown-records';

type Chats = CollectionState<ShownChat>;

export interface ChatRules {
  readonly nameOf: (members: readonly ChatMembership[]) => string;
  readonly mutedIds: ReadonlySet<string>;
}

/**
 * Applies the rules that hold between chats: threads have the members of their channel, direct messages are named after
 * their people, and muted chats are marked. Call it after every change.
 */
export function withChatRules(chats: Chats, { nameOf, mutedIds }: ChatRules): Chats {
  return withEach(chats, (given) => {
    const isMuted = mutedIds.has(given.id);
    const chat = Boolean(given.isMuted) === isMuted ? given : { ...given, isMuted };
    const parent = chat.parentChannelId && chats.entityMap.get(chat.parentChannelId);
    if (parent) {
      return withAccessOf(chat, parent);
    }
    if (chat.type !== ChatTypes.Direct || !chat.memberships) {
      return chat;
    }
    const name = nameOf(chat.memberships);
    return name === chat.name ? chat : { ...chat, name };
  });
}

function withAccessOf(thread: ShownChat, { memberships, userGroups }: ShownChat): ShownChat {
  return thread.memberships === memberships && thread.userGroups === userGroups
    ? thread
    : { ...thread, memberships, userGroups };
}

/** Takes in records of the service. Fields that they leave out stay. */
export function withReceivedChats(chats: Chats, received: readonly ShownChat[]): Chats {
  return withMerged(
    chats,
    received.map((chat) => withUntoldFields(chat, chats.entityMap.get(chat.id))),
  );
}

export function withUntoldFields(received: ShownChat, held: ShownChat | undefined): ShownChat {
  return {
    ...received,
    // The list of public channels doesn't carry the groups.
    userGroups: received.userGroups ?? held?.userGroups,
    ...(held?.isLoadingParticularMessage && { isLoadingParticularMessage: true }),
  };
}

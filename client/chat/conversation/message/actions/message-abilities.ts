import { ChatMessage } from '@common/protocol/chat-records';

/** Where a message is shown. */
export interface MessagePlace {
  /** Whether the message shows in a thread view, or on top of one. */
  readonly isThreadMessage: boolean;
  /** Whether this is the message on top of a thread view. */
  readonly isParentChannelMessage: boolean;
  readonly canDelete: boolean;
  readonly standalone: boolean;
}

/** What the person may do in the conversation. */
export interface ConversationRights {
  readonly canPost: boolean;
  readonly canPostInChannel: boolean;
  readonly canPostInThreads: boolean;
  readonly canReact: boolean;
  readonly canPin: boolean;
}

/** What the tool bar and the menu of a message offer. */
export interface MessageAbilities {
  readonly react: boolean;
  readonly reply: boolean;
  readonly thread: 'View Thread' | 'Start Thread' | undefined;
  readonly edit: boolean;
  readonly delete: boolean;
  readonly pin: 'Pin Message' | 'Unpin Message' | undefined;
  readonly jump: boolean;
}

export function messageAbilities(
  { userId, pinnedByUserId }: Pick<ChatMessage, 'userId' | 'pinnedByUserId'>,
  place: MessagePlace,
  rights: ConversationRights,
  { currentUserId, hasThread }: { readonly currentUserId: string | undefined; readonly hasThread: boolean },
): MessageAbilities {
  const followsThreadRule = place.isThreadMessage && !place.isParentChannelMessage;
  const canEdit =
    userId !== undefined &&
    userId === currentUserId &&
    (followsThreadRule ? rights.canPostInThreads : rights.canPostInChannel);
  const canStartThread = rights.canPostInThreads && 'Start Thread';
  return {
    react: rights.canReact,
    reply: rights.canPost,
    thread: place.isThreadMessage ? undefined : hasThread ? 'View Thread' : canStartThread || undefined,
    edit: canEdit,
    delete: canEdit && place.canDelete,
    pin: !rights.canPin || place.standalone ? undefined : pinnedByUserId ? 'Unpin Message' : 'Pin Message',
    jump: place.isParentChannelMessage,
  };
}

import { Signal, linkedSignal } from '@angular/core';

import { isChannel } from '@client/core/api/chat/chat-paths';
import { ChatTypes, PostingPermission } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

interface TypingPerson {
  readonly firstName?: string;
  readonly email?: string;
}

/** Says who is typing, in two parts: a narrow line cuts the names, but not the ending. */
export function typingText(people: readonly TypingPerson[]): readonly [names: string, ending: string] {
  const names = people.map(({ firstName, email }) => firstName || email || '').filter(Boolean);
  switch (names.length) {
    case 0:
      return ['', ''];
    case 1:
      return [names.join(), ' is typing'];
    case 2:
      return [names.join(' and '), ' are typing'];
    default:
      return [`${names.slice(0, -1).join(', ')}, and ${names.at(-1)}`, ' are typing'];
  }
}

const RESTRICTIONS: Readonly<Partial<Record<PostingPermission, string>>> = {
  AdminsAndModerators: 'Only Owners, Admins, and Moderators can post in this ',
  EveryoneExceptGuests: 'Guest users cannot post in this ',
  AdminsModeratorsAndSpecificUsers: 'Only Owners, Admins, Moderators, and specific users can post in this ',
};

interface Surroundings {
  readonly isThread?: boolean;
  readonly isZibDM?: boolean;
  readonly isAlone?: boolean;
  /** Whether the connection with the other person's org allows no direct messages. */
  readonly isClosedToVisitor?: boolean;
}

/** Why there is no composer. */
export function disabledInputMessage(
  channel: InternalChat | undefined,
  { isThread, isZibDM, isAlone, isClosedToVisitor }: Surroundings = {},
): string {
  if (!channel) {
    return '';
  }
  if (isAlone) {
    return 'Nobody else is left in this conversation.';
  }
  if (isClosedToVisitor) {
    return "The connection between the organizations doesn't allow direct messages.";
  }
  if (isZibDM) {
    return 'The latest product updates and feature highlights from the Halvio team';
  }
  const group = (isThread && channel.groupsThatCanPostInThreads) || channel.groupsThatCanPost;
  const restriction = group && RESTRICTIONS[group];
  if (restriction) {
    return `${restriction}${isThread ? 'thread' : 'channel'}.`;
  }
  return isThread ? 'You cannot post here.' : '';
}

/** Channels and threads are named with their "#". */
export function chatLabel(chat: Pick<InternalChat, 'type' | 'name'>): string {
  return `${isChannel(chat) || chat.type === ChatTypes.Thread ? '#' : ''}${chat.name}`;
}

/** A label that keeps its last text when nothing is unread any more, since it fades away with it. */
export const unreadLabelOf = (count: Signal<number | 'unknown'>): Signal<string> =>
  linkedSignal<number | 'unknown', string>({
    source: count,
    computation: (now, before) => (now === 0 && before ? before.value : unreadLabel(now)),
  });

export function unreadLabel(count: number | 'unknown'): string {
  return count === 'unknown' ? 'Unread' : `${count} unread${count === 1 ? '' : 's'}`;
}

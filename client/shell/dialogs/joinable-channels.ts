import { ViewSpace } from '@client/chat/screen-state/chat-section-utils';
import { isLive } from '@client/chat/store/members/members';
import { sortByText } from '@client/core/utils/sorting';
import { StringUtils } from '@client/core/utils/string-utils';
import { InternalChat } from '@common/protocol/chat-records';

/** A public channel that somebody can join, or that they have joined or left in this dialog. */
export interface JoinableChannel {
  readonly chat: InternalChat;
  readonly isJoined: boolean;
  /** Whether the person has asked to join, but the membership hasn't arrived yet. */
  readonly isJoining: boolean;
  readonly space: ViewSpace | undefined;
  /** The number of members and the purpose, as in "3 Members · …". */
  readonly summary: string;
}

export function summaryOf({ memberships = [], purpose }: InternalChat): string {
  const members = StringUtils.count(memberships.filter(isLive).length, 'Member');
  return purpose ? `${members} · ${purpose}` : members;
}

/** Channels whose name or purpose contains the text, sorted by name. */
export function findChannels(chats: readonly InternalChat[], search: string): InternalChat[] {
  const text = search.toLowerCase();
  const holds = (value = '') => value.toLowerCase().includes(text);
  return sortByText(
    chats.filter(({ name, purpose }) => holds(name) || holds(purpose)),
    'name',
    false,
  );
}

import { ViewSpace } from '@client/chat/state/chat-section-utils';
import { isLive } from '@client/chat/store/members/members';
import { InternalChat } from '@client/core/records/chat-records';
import { sortByText } from '@client/core/utils/sorting';
import { StringUtils } from '@client/core/utils/string-utils';

/** A public channel that somebody could join, or has joined or left while looking. */
export interface JoinableChannel {
  readonly chat: InternalChat;
  readonly isJoined: boolean;
  /** Asked for, but the membership isn't there yet. */
  readonly isJoining: boolean;
  readonly space: ViewSpace | undefined;
  /** "3 Members · what it is for". */
  readonly summary: string;
}

export function summaryOf({ memberships = [], purpose }: InternalChat): string {
  const members = StringUtils.count(memberships.filter(isLive).length, 'Member');
  return purpose ? `${members} · ${purpose}` : members;
}

/** Those whose name or purpose holds the text, by name. */
export function findChannels(chats: readonly InternalChat[], search: string): InternalChat[] {
  const text = search.toLowerCase();
  const holds = (value = '') => value.toLowerCase().includes(text);
  return sortByText(
    chats.filter(({ name, purpose }) => holds(name) || holds(purpose)),
    'name',
    false,
  );
}

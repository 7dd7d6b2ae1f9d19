import { withMarked } from '@client/core/utils/marked-ids';
import { PresenceStatus } from '@common/protocol/chat-enums';
import { UserPresence } from '@common/protocol/people-records';
import { PeopleSocketMessage } from '@common/protocol/people-socket-events';

type Ids = ReadonlySet<string>;

export interface PresenceState {
  readonly usersOnline: Ids;
  /** People who don't want to be disturbed. */
  readonly usersDND: Ids;
}

export const initialPresenceState: PresenceState = {
  usersOnline: new Set(),
  usersDND: new Set(),
};

export interface OnlineStatus {
  readonly isOnline: boolean;
  readonly isSnoozed: boolean;
}

/** Shared objects for all cases, so that nothing is drawn again while somebody's dot stays the same. */
const STATUSES: readonly OnlineStatus[] = [
  { isOnline: false, isSnoozed: false },
  { isOnline: true, isSnoozed: false },
  { isOnline: false, isSnoozed: true },
  { isOnline: true, isSnoozed: true },
];

export function statusOf({ usersOnline, usersDND }: PresenceState, userId: string): OnlineStatus {
  return STATUSES[Number(usersOnline.has(userId)) + 2 * Number(usersDND.has(userId))] as OnlineStatus;
}

/** Takes over what the service answered. */
export function withPresences(state: PresenceState, presences: readonly UserPresence[]): PresenceState {
  const idsOf = (fits: (presence: UserPresence) => boolean) =>
    presences.filter(fits).map(({ userId }) => userId);
  const isActive = ({ internalPresence }: UserPresence) => internalPresence === PresenceStatus.Active;
  const isSnoozed = ({ isDoNotDisturbActive }: UserPresence) => isDoNotDisturbActive;
  const { usersOnline, usersDND } = state;
  return {
    ...state,
    usersOnline: withMarked(
      withMarked(usersOnline, idsOf(isActive), true),
      idsOf((presence) => !isActive(presence)),
      false,
    ),
    usersDND: withMarked(
      withMarked(usersDND, idsOf(isSnoozed), true),
      idsOf((presence) => !isSnoozed(presence)),
      false,
    ),
  };
}

export function withPresenceMessage(state: PresenceState, message: PeopleSocketMessage): PresenceState {
  const { usersOnline, usersDND } = state;
  switch (message.type) {
    case 'OrgInternalChatOnlineUsersUpdated': {
      const connected = withMarked(usersOnline, message.usersWhoConnected ?? [], true);
      return { ...state, usersOnline: withMarked(connected, message.usersWhoDisconnected ?? [], false) };
    }
    case 'InternalUserPresenceChanged': {
      const { userId, presence } = message;
      const ids = userId ? [userId] : [];
      return { ...state, usersOnline: withMarked(usersOnline, ids, presence === PresenceStatus.Active) };
    }
    case 'DoNotDisturbStarted':
    case 'DoNotDisturbEnded':
      return {
        ...state,
        usersDND: withMarked(usersDND, [message.userId], message.type === 'DoNotDisturbStarted'),
      };
    default:
      return state;
  }
}

/** The users whose presence the message is about. */
export function idsIn(message: PeopleSocketMessage): readonly string[] {
  switch (message.type) {
    case 'OrgInternalChatOnlineUsersUpdated':
      return [...(message.usersWhoConnected ?? []), ...(message.usersWhoDisconnected ?? [])];
    case 'InternalUserPresenceChanged':
    case 'DoNotDisturbStarted':
    case 'DoNotDisturbEnded':
      return message.userId ? [message.userId] : [];
    default:
      return [];
  }
}

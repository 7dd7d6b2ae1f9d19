import type { User, UserGroup } from '@client/core/records/people-records';
import type { PeopleMessage, PeopleSocketEvent } from '@client/core/records/people-socket-events';

import type { Caller } from '../accounts/caller';
import { ServiceContext } from '../core/context';
import type { Message } from '../realtime/event-hub';
import { connectionsAllow } from './allowances';

type Viewer = Pick<Caller, 'userId' | 'orgId' | 'homeUserId'>;

/** What visitors get of people to whom they may write without sharing a chat with them. */
const ADDRESS_FIELDS: ReadonlySet<string> = new Set([
  'type',
  'id',
  'userId',
  'userType',
  'isActive',
  'firstName',
  'lastName',
  'fullName',
  'email',
  'photoUrl',
  'photoVersion',
  'avatarColor',
] satisfies ('type' | 'userId' | keyof User)[]);

/**
 * What somebody may know of the people and groups of the org that they are in: everything, unless they visit it through
 * a connection. Every answer and every event passes through here, so that no other place has to think of it.
 */
export class Sight {
  private readonly known = new Map<string, boolean>();
  private mayWrite?: boolean;

  constructor(
    private readonly context: ServiceContext,
    private readonly viewer: Viewer,
  ) {}

  /** Visitors know those who are in one of their own chats or have written there. */
  knows(userId: string): boolean {
    const isKnown = this.isUnlimited || userId === this.viewer.userId || this.known.get(userId);
    if (isKnown !== undefined) {
      return isKnown;
    }
    const meets = this.context.db.get(
      `SELECT 1 FROM memberships AS own JOIN chats ON chats.members_id = own.place_id
       WHERE own.user_id = ?1 AND (
         EXISTS (SELECT 1 FROM memberships WHERE place_id = own.place_id AND user_id = ?2)
         OR EXISTS (SELECT 1 FROM messages WHERE author_id = ?2 AND chat_id = chats.id))
       LIMIT 1`,
      this.viewer.userId,
      userId,
    );
    this.known.set(userId, meets !== undefined);
    return meets !== undefined;
  }

  /** Whether they may know at least name, picture and address. */
  sees(userId: string): boolean {
    return this.knows(userId) || this.mayWriteTo(userId);
  }

  /** Which groups somebody belongs to. Visitors know that only of themselves. */
  knowsGroupsOf(userId: string): boolean {
    return this.isUnlimited || userId === this.viewer.userId;
  }

  /** The part of an answer that the viewer may know; nothing if it is about somebody whom they don't see. */
  shown(value: unknown): unknown {
    if (this.isUnlimited) {
      return value;
    }
    if (Array.isArray(value)) {
      return value.map((entry) => this.shown(entry)).filter((entry) => entry !== undefined);
    }
    if (!isRecord(value)) {
      return value;
    }
    if ('userType' in value) {
      return this.person(value);
    }
    const fields = Object.entries(value).map(([name, field]) => [name, this.shown(field)] as const);
    // A membership goes with its person.
    return fields.some(([name, field]) => field === undefined && value[name] !== undefined)
      ? undefined
      : { ...Object.fromEntries(fields), ...('userCount' in value && UNCOUNTED) };
  }

  /** The same for an event. */
  told(message: Message): Message | undefined {
    if (this.isUnlimited) {
      return message;
    }
    const rule = (EVENTS as Partial<Record<string, Rule<object>>>)[message.type];
    const changes = rule ? rule(this, message) : {};
    return changes && (this.shown({ ...message, ...changes }) as Message | undefined);
  }

  isIn(orgId: string): boolean {
    return orgId === this.viewer.orgId;
  }

  private get isUnlimited(): boolean {
    return !this.viewer.homeUserId;
  }

  private person(record: Readonly<Record<string, unknown>>): object | undefined {
    const userId = String(record['id'] ?? record['userId']);
    if (this.knows(userId)) {
      const showsNicknames = connectionsAllow(this.context, [this.viewer.userId], 'allowNicknames');
      return showsNicknames ? record : { ...record, nickname: undefined };
    }
    return this.mayWriteTo(userId)
      ? Object.fromEntries(Object.entries(record).filter(([name]) => ADDRESS_FIELDS.has(name)))
      : undefined;
  }

  private mayWriteTo(userId: string): boolean {
    this.mayWrite ??= connectionsAllow(this.context, [this.viewer.userId], 'allowDirectMessages');
    return this.mayWrite && connectionsAllow(this.context, [userId], 'allowDirectMessages');
  }
}

/** Of groups, visitors get the names, which mentions need. */
const UNCOUNTED = { userCount: 0, guestUserCount: 0, connectedUserCount: 0 } satisfies Partial<UserGroup>;

/** Fields that visitors get in place of those in the event; nothing if they don't get the event at all. */
type Rule<Fields> = (sight: Sight, fields: Fields) => Partial<Fields> | undefined;

const asItIs = () => ({});
const ofKnown = (sight: Sight, { userId = '' }: { readonly userId?: string }) =>
  sight.knows(userId) ? {} : undefined;

/** Whole records in events are treated like those in answers. This is about everything else that tells of people. */
const EVENTS: { readonly [Type in PeopleSocketEvent]: Rule<PeopleMessage<Type>> } = {
  OrgUpdated: asItIs,
  OrgSecurityPolicyUpdated: asItIs,
  // These two only tell people of themselves.
  PersonSettingsUpdated: asItIs,
  UserAdded: asItIs,
  UserUpdated: asItIs,
  UserDeleted: (sight, { userId, orgId }) => {
    const isElsewhere = !sight.isIn(orgId);
    return isElsewhere ? {} : sight.sees(userId) ? { email: undefined } : undefined;
  },
  UsersAdded: (sight, { userIds }) => {
    const seen = userIds.filter((id) => sight.sees(id));
    return seen.length > 0 ? { userIds: seen } : undefined;
  },
  UserRolesUpdated: ofKnown,
  UserStatusUpdated: ofKnown,
  UserStatusRemoved: ofKnown,
  UserIsInCallUpdated: ofKnown,
  InternalUserPresenceChanged: ofKnown,
  DoNotDisturbStarted: ofKnown,
  DoNotDisturbEnded: ofKnown,
  OrgInternalChatOnlineUsersUpdated: (sight, { usersWhoConnected = [], usersWhoDisconnected = [] }) => {
    const change = {
      usersWhoConnected: usersWhoConnected.filter((id) => sight.knows(id)),
      usersWhoDisconnected: usersWhoDisconnected.filter((id) => sight.knows(id)),
    };
    return change.usersWhoConnected.length + change.usersWhoDisconnected.length > 0 ? change : undefined;
  },
  UserGroupCreated: asItIs,
  UserGroupUpdated: asItIs,
  UserGroupDeleted: asItIs,
  UserGroupMembershipChanged: (sight, { addedUserIds = [], removedUserIds = [] }) => {
    const change = {
      addedUserIds: addedUserIds.filter((id) => sight.knowsGroupsOf(id)),
      removedUserIds: removedUserIds.filter((id) => sight.knowsGroupsOf(id)),
    };
    return change.addedUserIds.length + change.removedUserIds.length > 0 ? change : undefined;
  },
};

/** Only these have people in them. Files, for instance, are sent as they are. */
function isRecord(value: unknown): value is Readonly<Record<string, unknown>> {
  const prototype: unknown = typeof value === 'object' && value ? Object.getPrototypeOf(value) : undefined;
  return prototype === Object.prototype || prototype === null;
}

export const sightOf = ({ context, caller }: { context: ServiceContext; caller: Viewer }): Sight =>
  new Sight(context, caller);

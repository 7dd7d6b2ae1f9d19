import type { ChatUserGroupGrant, HalvioRequest, SpaceMembership } from '@common/protocol/chat-records';
import type { User, UserGroup } from '@common/protocol/people-records';
import type { ServerEvent } from '@common/protocol/server-event';

import type { Caller } from '../accounts/caller';
import { ServiceContext } from '../core/context';
import type { Work } from '../core/work';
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

/** What visitors get in place of the numbers of people in groups. Of these they only need the names, for mentions. */
const UNCOUNTED: Readonly<Record<string, number | null>> = {
  userCount: null,
  guestUserCount: 0,
  connectedUserCount: 0,
  memberCount: null,
} satisfies Partial<UserGroup & ChatUserGroupGrant>;

/** Fields that list who was chosen to do something in the org, a space or a chat. */
const CHOSEN = /^userIdsThatCan|(Notification|Creator|Manager)UserIds$/;

/** How well a visitor knows somebody: wholly, only by what `ADDRESS_FIELDS` names, or not at all. */
type Acquaintance = 'met' | 'named' | 'none';

/**
 * What somebody may know of the people and groups of the org that they are in: everything, unless they visit it through
 * a connection. Every answer and every event passes through here, so that no other place has to think of it.
 */
export class Sight {
  private readonly acquaintances = new Map<string, Acquaintance>();
  private allContacts?: ReadonlyMap<string, boolean>;
  private mayWrite?: boolean;
  private showsNicknames?: boolean;

  constructor(
    private readonly context: ServiceContext,
    private readonly viewer: Viewer,
  ) {}

  /** Visitors know those who are in one of their own chats or have written there. */
  knows(userId: string): boolean {
    return this.isUnlimited || this.acquaintanceWith(userId) === 'met';
  }

  /** Whether they may know at least name, picture and address. */
  sees(userId: string): boolean {
    return this.isUnlimited || this.acquaintanceWith(userId) !== 'none';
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
    const fields = Object.entries(value).map(([name, field]) => [name, this.field(name, field)] as const);
    // A membership disappears with its person.
    if (fields.some(([name, field]) => field === undefined && value[name] !== undefined)) {
      return undefined;
    }
    const record = Object.fromEntries(fields);
    return 'viaUserGroups' in record ? this.membership(record as unknown as SpaceMembership) : record;
  }

  /** The part of an event that the viewer may know. */
  told(message: ServerEvent): ServerEvent | undefined {
    if (this.isUnlimited) {
      return message;
    }
    const rule = (EVENTS as Partial<Record<string, Rule<object>>>)[message.type];
    const changes = rule ? rule(this, message) : {};
    return changes && (this.shown({ ...message, ...changes }) as ServerEvent | undefined);
  }

  isIn(orgId: string): boolean {
    return orgId === this.viewer.orgId;
  }

  private get isUnlimited(): boolean {
    return !this.viewer.homeUserId;
  }

  private field(name: string, value: unknown): unknown {
    if (CHOSEN.test(name) && Array.isArray(value)) {
      return value.filter((userId: string) => this.knows(userId));
    }
    return name in UNCOUNTED ? UNCOUNTED[name] : this.shown(value);
  }

  private person(record: Readonly<Record<string, unknown>>): object | undefined {
    switch (this.acquaintanceWith(String(record['id'] ?? record['userId']))) {
      case 'met':
        this.showsNicknames ??= connectionsAllow(this.context, [this.viewer.userId], 'allowNicknames');
        return this.showsNicknames ? record : { ...record, nickname: undefined };
      case 'named':
        return Object.fromEntries(Object.entries(record).filter(([name]) => ADDRESS_FIELDS.has(name)));
      case 'none':
        return undefined;
    }
  }

  /** What somebody is in a space or chat. */
  private membership({ role, hasPendingRequest, viaUserGroups, ...record }: SpaceMembership): object {
    const { id } = record.user;
    return {
      ...record,
      ...(this.knows(id) && { role, hasPendingRequest }),
      viaUserGroups: this.knowsGroupsOf(id) ? viaUserGroups : [],
    };
  }

  private acquaintanceWith(userId: string): Acquaintance {
    let known = this.acquaintances.get(userId);
    if (!known) {
      const hasMet = this.hasMet(userId);
      known = hasMet ? 'met' : hasMet === false || this.mayWriteTo(userId) ? 'named' : 'none';
      this.acquaintances.set(userId, known);
    }
    return known;
  }

  /** Nothing if they don't even share a direct message. */
  private hasMet(userId: string): boolean | undefined {
    if (userId === this.viewer.userId) {
      return true;
    }
    // Most events are about one person, most answers about many.
    if (this.acquaintances.size === 0) {
      return this.contacts('WHERE user_id = ?2', userId).get(userId);
    }
    this.allContacts ??= this.contacts();
    return this.allContacts.get(userId);
  }

  /**
   * The people in the viewer's chats and calls, and whether they have met there: a direct message counts only for those
   * who have begun it or written in it, since the viewer can begin one with anybody. Whoever rings shows at least a name.
   */
  private contacts(which = '', ...values: string[]): ReadonlyMap<string, boolean> {
    const rows = this.context.db.all<{ userId: string; hasMet: number }>(
      `WITH own AS (
         SELECT id, type, created_by FROM memberships JOIN chats ON id = place_id
         WHERE user_id = ?1 AND archived_at IS NULL),
       -- The cross join has only the running calls looked through, and not all that have ever been.
       own_calls AS (
         SELECT call_id FROM calls CROSS JOIN call_participants ON call_id = id
         WHERE ended_at IS NULL AND user_id = ?1)
       SELECT user_id AS userId, max(hasMet) AS hasMet FROM (
         SELECT user_id, type <> 'Direct' OR created_by IS user_id AS hasMet
           FROM own JOIN memberships ON place_id = own.id ${which}
         UNION ALL SELECT user_id, 1 FROM own JOIN chat_authors ON chat_id = own.id ${which}
         UNION ALL SELECT user_id, 0 FROM own_calls JOIN call_participants USING (call_id) ${which})
       GROUP BY user_id`,
      this.viewer.userId,
      ...values,
    );
    return new Map(rows.map(({ userId, hasMet }) => [userId, hasMet === 1]));
  }

  private mayWriteTo(userId: string): boolean {
    this.mayWrite ??= connectionsAllow(this.context, [this.viewer.userId], 'allowDirectMessages');
    return this.mayWrite && connectionsAllow(this.context, [userId], 'allowDirectMessages');
  }
}

/** Fields that visitors get in place of those in the event; nothing if they don't get the event at all. */
type Rule<Fields> = (sight: Sight, fields: Fields) => Partial<Fields> | undefined;

/** `true` if the value tells of people, as the names of its fields give away. */
type TellsOfPeople<Value> = Value extends readonly (infer Entry)[]
  ? TellsOfPeople<Entry>
  : Value extends object
    ? {
        [Name in keyof Value]-?: Lowercase<Name & string> extends `${string}${'user' | 'mail'}${string}`
          ? true
          : TellsOfPeople<Value[Name]>;
      }[keyof Value]
    : never;

const asItIs = () => ({});
const ofKnown = (sight: Sight, { userId = '' }: { readonly userId?: string }) =>
  sight.knows(userId) ? {} : undefined;
const ofSeen = (sight: Sight, { userIds }: { readonly userIds: readonly string[] }) => {
  const seen = userIds.filter((id) => sight.sees(id));
  return seen.length > 0 ? { userIds: seen } : undefined;
};
const ofKnownTarget = (sight: Sight, { request }: { readonly request?: HalvioRequest['request'] }) =>
  request && sight.knows(request.targetUserId) ? {} : undefined;

/**
 * Whole records in events are treated like those in answers. This is about everything else that tells of people: a new
 * event that does so doesn't compile before it has a rule.
 */
const EVENTS: {
  readonly [Event in ServerEvent as true extends TellsOfPeople<Event> ? Event['type'] : never]: Rule<Event>;
} = {
  // Events about the org itself.
  OrgUpdated: asItIs,
  IntegrationUpdated: asItIs,
  UserUpdated: asItIs,
  // The address tells people of themselves in other orgs.
  UserDeleted: (sight, { orgId }) => (sight.isIn(orgId) ? { email: undefined } : {}),
  UsersAdded: ofSeen,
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
  UserGroupMembershipChanged: (sight, { addedUserIds = [], removedUserIds = [] }) => {
    const change = {
      addedUserIds: addedUserIds.filter((id) => sight.knowsGroupsOf(id)),
      removedUserIds: removedUserIds.filter((id) => sight.knowsGroupsOf(id)),
    };
    return change.addedUserIds.length + change.removedUserIds.length > 0 ? change : undefined;
  },

  // Events about the visitors' spaces, in which they don't know everybody.
  SpaceUpdated: asItIs,
  SpaceMembersAdded: asItIs,
  SpaceMembersRemoved: ofSeen,
  SpaceMembershipRoleUpdated: ofKnown,
  SpaceMembershipRolesUpdated: (sight, { roleChanges }) => ({
    roleChanges: roleChanges.filter(({ userId }) => sight.knows(userId)),
  }),
  HalvioRequestCreated: ofKnownTarget,
  HalvioRequestCompleted: ofKnownTarget,
  HalvioRequestDeleted: ofKnownTarget,

  // Events about the visitors' own chats and calls.
  InternalChatUpdated: asItIs,
  InternalChatMembersAdded: asItIs,
  InternalChatMembersRemoved: asItIs,
  HalvioChannelMembershipRoleUpdated: asItIs,
  HalvioChannelMembershipRolesUpdated: asItIs,
  MessagePostedV2: asItIs,
  MessagePinned: asItIs,
  TeamChatMessageReactionAdded: asItIs,
  TeamChatMessageReactionRemoved: asItIs,
  UserTypingPostedToInternalChat: asItIs,
  ActivityUpdated: asItIs,
  HalvioCallRinging: asItIs,
  HalvioCallAnswered: asItIs,
  HalvioCallRejected: asItIs,
  HalvioCallMissed: asItIs,
  HalvioCallSessionUpdated: asItIs,

  // Events that only reach the person whom they are about.
  UserAdded: asItIs,
  AnnouncementCreated: asItIs,
  AnnouncementUpdated: asItIs,
  ChatNotificationSettingUpdated: asItIs,
  GlobalHalvioUserSettingsUpdated: asItIs,
  ExternalConnectionCreated: asItIs,
};

/** Only these have people in them. Files, for instance, are sent as they are. */
function isRecord(value: unknown): value is Readonly<Record<string, unknown>> {
  const prototype: unknown = typeof value === 'object' && value ? Object.getPrototypeOf(value) : undefined;
  return prototype === Object.prototype || prototype === null;
}

/** Lets the visitors among some people read others, whom they may know now, or better than before. */
export const introduce = ({ publish }: Work, userIds: readonly string[], metIds: readonly string[]): void =>
  publish(
    { userIds, isMeant: ({ homeUserId }) => Boolean(homeUserId) },
    { type: 'UsersAdded', userIds: metIds },
  );

export const sightOf = ({ context, caller }: { context: ServiceContext; caller: Viewer }): Sight =>
  new Sight(context, caller);

import type { FastifyReply } from 'fastify';

import type {
  ChatMembership,
  ChatUserGroupGrant,
  InternalChat,
  Space,
  SpaceMembership,
} from '@common/protocol/chat-records';

import type { ServiceContext } from '../../core/context';
import { Database } from '../../core/database';
import { MemberLists, MemberRecord } from './members';

declare module '../../core/context' {
  interface ServiceContext {
    readonly memberCache: MemberCache;
  }
}

type Membership = ChatMembership | SpaceMembership;

interface MembersAndGroups<Member extends Membership> {
  readonly memberships: readonly Member[];
  readonly userGroups: readonly ChatUserGroupGrant[];
}

/** The most memberships that are kept in memory, where they take some 100 MB. */
const MOST_KEPT = 250_000;

/** The tables that the members and groups of a place are read from. */
const SOURCES = {
  memberships: { columns: 'role', key: 'place_id' },
  group_grants: { columns: 'role', key: 'place_id' },
  user_groups: { columns: 'name' },
  user_group_members: { columns: 'user_id' },
  role_requests: { columns: 'record' },
  users: { columns: 'record, removed_at' },
  connection_visits: { columns: 'user_id' },
  external_connections: { columns: 'record' },
};

/**
 * The members and groups of spaces and chats as clients read them, kept until one of them changes: in a big org they are
 * nearly all of what everybody loads in the morning.
 */
export class MemberCache {
  private readonly known = new Map<string, MembersAndGroups<Membership>>();

  constructor(db: Database) {
    db.follow('members_changed', SOURCES, (placeId) =>
      placeId ? this.known.delete(placeId) : this.known.clear(),
    );
  }

  /** `toMember` adds to each membership what those of its kind of place have. */
  of<Member extends Membership>(
    context: ServiceContext,
    placeIds: readonly string[],
    toMember: (member: MemberRecord, placeId: string) => Member,
  ): (placeId: string) => MembersAndGroups<Member> | undefined {
    const count = [...this.known.values()].reduce((sum, { memberships }) => sum + memberships.length, 0);
    if (count > MOST_KEPT) {
      this.known.clear();
    }
    const missing = placeIds.filter((id) => !this.known.has(id));
    const lists = new MemberLists(context, missing);
    for (const id of missing) {
      const memberships = lists.recordsOf(id).map((member) => toMember(member, id));
      this.known.set(id, { memberships, userGroups: lists.grantsOf(id) });
    }
    return (id) => this.known.get(id) as MembersAndGroups<Member> | undefined;
  }
}

const written = new WeakMap<readonly Membership[], Buffer>();

function membersJson(memberships: readonly Membership[]): Buffer {
  const text = written.get(memberships) ?? Buffer.from(JSON.stringify(memberships));
  written.set(memberships, text);
  return text;
}

/** Lets an answer of spaces or chats be written with lists of members that are written already. */
export function shareMembers(reply: FastifyReply): void {
  // Fastify also takes bytes, which its types don't know.
  reply.type('application/json').serializer(placesJson as unknown as () => string);
}

function placesJson(places: readonly (InternalChat | Space)[]): Buffer {
  const texts = places.flatMap(({ memberships, ...place }, index) => {
    const text = (index ? ',' : '') + JSON.stringify(place);
    return memberships
      ? [Buffer.from(`${text.slice(0, -1)},"memberships":`), membersJson(memberships), Buffer.from('}')]
      : [Buffer.from(text)];
  });
  return Buffer.concat([Buffer.from('['), ...texts, Buffer.from(']')]);
}

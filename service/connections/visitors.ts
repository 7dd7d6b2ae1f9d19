import { randomUUID } from 'node:crypto';

import { chatById } from '../chat/chats/chat';
import { nextTime } from '../chat/clock';
import { memberIdsOf } from '../chat/members/members';
import { ensureBuiltInSections } from '../chat/sections/sections';
import { ServiceContext } from '../core/context';
import { found } from '../core/http-error';
import { Work, tellUsers } from '../core/work';
import { recomputeDerivedGroups } from '../groups/derived-groups';
import { createGroup, deleteGroup, userGroupById, userGroupsOfOrg } from '../groups/user-groups';
import { orgById } from '../orgs/orgs';
import { removeFromOrg } from '../people/administration';
import type { PeopleExtension } from '../people/people-extension';
import { activeMembers, teammateIdsOf, userUpdated } from '../people/users';
import { tellReaders } from './announcements';
import { Connection, findConnections, isActive } from './connection';
import { introduce } from './sight';

/** Somebody who may visit the host org: by which user of theirs, and through which connections. */
interface Visit {
  readonly homeUserId: string;
  readonly connectionIds: readonly string[];
}

interface Visitor {
  readonly id: string;
  readonly personId: string;
  readonly isHere: number;
  /** The ids as a list in JSON. */
  readonly connectionIds: string;
}

/** The people of the invited org who take part now, by their users there. */
export function participantIdsOf({ db }: ServiceContext, connectionId: string): string[] {
  return db
    .all<{ user_id: string }>(
      'SELECT user_id FROM connection_members WHERE connection_id = ? AND ended_at IS NULL',
      connectionId,
    )
    .map(({ user_id }) => user_id);
}

/** Everybody who could take part: people who belong to the invited org by themselves. */
export const candidateIdsOf = (context: ServiceContext, { invitedId }: Connection): string[] =>
  invitedId ? teammateIdsOf(context, invitedId) : [];

/**
 * Brings the visitors of an org in line with its connections: people who may come become users there, and those
 * who no longer may are removed at once. Call it after every change of who may.
 */
export function followConnections(work: Work, hostId: string): void {
  const { context } = work;
  const active = findConnections(context.db, 'org_id = ?', hostId).filter(isActive);
  const visits = visitsThrough(context, hostId, active);
  const leaving = visitorsOf(context, hostId).filter(
    ({ isHere, personId }) => isHere && !visits.has(personId),
  );
  dismiss(work, hostId, leaving);
  followGroups(work, hostId, active);
  welcome(work, hostId, visits);
}

function visitsThrough(
  context: ServiceContext,
  hostId: string,
  connections: readonly Connection[],
): ReadonlyMap<string, Visit> {
  const visits = new Map<string, Visit>();
  for (const connection of connections) {
    const members = new Set(participantIdsOf(context, connection.id));
    const takesAll = connection.details.groupsThatCanJoin === 'Everyone';
    const ids = candidateIdsOf(context, connection).filter((id) => takesAll || members.has(id));
    // Whoever belongs to the host org anyway goes there with their own account.
    const people = context.db.all<{ id: string; personId: string }>(
      `SELECT id, person_id AS personId FROM users AS home
       WHERE id IN (SELECT value FROM json_each(?)) AND is_registered AND NOT EXISTS (
         SELECT 1 FROM users WHERE org_id = ? AND person_id = home.person_id AND home_user_id IS NULL
           AND removed_at IS NULL AND is_registered)`,
      JSON.stringify(ids),
      hostId,
    );
    for (const { id, personId } of people) {
      const { homeUserId = id, connectionIds = [] } = visits.get(personId) ?? {};
      visits.set(personId, { homeUserId, connectionIds: [...connectionIds, connection.id] });
    }
  }
  return visits;
}

const visitorsOf = ({ db }: ServiceContext, hostId: string): Visitor[] =>
  db.all<Visitor>(
    `SELECT id, person_id AS personId, removed_at IS NULL AS isHere,
       (SELECT json_group_array(connection_id ORDER BY connection_id)
        FROM connection_visits WHERE user_id = users.id) AS connectionIds
     FROM users WHERE org_id = ? AND home_user_id IS NOT NULL`,
    hostId,
  );

function dismiss(work: Work, hostId: string, visitors: readonly Visitor[]): void {
  const ids = visitors.map(({ id }) => id);
  removeFromOrg(work, hostId, ids);
  work.context.db.run(
    'DELETE FROM connection_visits WHERE user_id IN (SELECT value FROM json_each(?))',
    JSON.stringify(ids),
  );
}

function welcome(work: Work, hostId: string, visits: ReadonlyMap<string, Visit>): void {
  const { context, publish } = work;
  const known = new Map(visitorsOf(context, hostId).map((visitor) => [visitor.personId, visitor]));
  /** The persons of the new visitors, by the ids of their users. */
  const added = new Map<string, string>();
  const changed: string[] = [];
  for (const [personId, visit] of visits) {
    const before = known.get(personId);
    if (!before?.isHere) {
      added.set(admit(context, hostId, visit, before?.id), personId);
    } else if (before.connectionIds !== JSON.stringify(visit.connectionIds.toSorted())) {
      changed.push(admit(context, hostId, visit, before.id));
      // They learn of connections that they didn't know.
      visit.connectionIds.forEach((externalConnectionId) =>
        tellUsers(work, [before.id], {
          type: 'ExternalConnectionUpdated',
          externalConnectionId,
          principalOrgId: hostId,
        }),
      );
    }
  }
  const userIds = [...added.keys()];
  if (userIds.length > 0) {
    userIds.forEach((id) => ensureBuiltInSections(work, id));
    publish({ orgId: hostId }, { type: 'UsersAdded', userIds });
  }
  activeMembers(context, hostId, changed).forEach((user) => publish({ orgId: hostId }, userUpdated(user)));
  recomputeDerivedGroups(work, hostId, [...userIds, ...changed]);
  // Tells people who are in another of their orgs, so that this one appears in their list.
  for (const { id, email } of activeMembers(context, hostId, userIds)) {
    const personIds = [added.get(id) ?? ''];
    publish({ personIds, exceptOrgId: hostId }, { type: 'UserAdded', email, orgId: hostId });
  }
}

/** Whoever comes back is the same user again, so that their messages are theirs. */
function admit(
  { db }: ServiceContext,
  hostId: string,
  { homeUserId, connectionIds }: Visit,
  formerId?: string,
): string {
  const id = formerId ?? randomUUID();
  if (formerId) {
    db.run('UPDATE users SET removed_at = NULL, home_user_id = ? WHERE id = ?', homeUserId, id);
  } else {
    db.run(
      `INSERT INTO users (id, org_id, person_id, home_user_id, record)
       SELECT ?, ?, person_id, id, json_patch(record, ?) FROM users WHERE id = ?`,
      id,
      hostId,
      JSON.stringify({ status: 'active', roles: [{ role: 'Member' }], isConnectedUser: true }),
      homeUserId,
    );
    db.run(
      `INSERT INTO pictures (owner_id, version, mime_type, content)
       SELECT ?, 1, mime_type, content FROM pictures WHERE owner_id = ?`,
      id,
      homeUserId,
    );
  }
  db.run('DELETE FROM connection_visits WHERE user_id = ?', id);
  connectionIds.forEach((connectionId) =>
    db.run('INSERT INTO connection_visits (user_id, connection_id) VALUES (?, ?)', id, connectionId),
  );
  return id;
}

/** Each connected org has a group of its people, which can be added to spaces and channels. */
function followGroups(work: Work, hostId: string, connections: readonly Connection[]): void {
  const { context, publish } = work;
  const connected = new Set(connections.flatMap(({ invitedId }) => invitedId ?? []));
  const groups = userGroupsOfOrg(context, hostId).filter(
    ({ groupType }) => groupType === 'ConnectedOrgDerived',
  );
  const served = new Set(groups.map(({ derivedFromExternalOrgId }) => derivedFromExternalOrgId));
  groups
    .filter(({ derivedFromExternalOrgId }) => !connected.has(derivedFromExternalOrgId ?? ''))
    .forEach((group) => deleteGroup(work, group));
  for (const orgId of [...connected].filter((id) => !served.has(id))) {
    const name = `${orgById(context, orgId).name} Users`;
    const made = createGroup(context, hostId, {
      name,
      groupType: 'ConnectedOrgDerived',
      derivedFrom: orgId,
    });
    const { id: groupId, ...group } = found(userGroupById(context, made));
    publish({ orgId: hostId }, { type: 'UserGroupCreated', groupId, ...group });
  }
}

/** How visitors follow the people of their own org. */
export const followVisitors = (context: ServiceContext): PeopleExtension => {
  const follow = (work: Work, orgId: string) =>
    new Set(
      findConnections(context.db, 'org_id = ?1 OR external_org_id = ?1', orgId)
        .filter(isActive)
        .map(({ hostId }) => hostId),
    ).forEach((hostId) => followConnections(work, hostId));
  const leave = (work: Work, orgId: string, userIds: readonly string[]) => {
    endMemberships(work, userIds);
    follow(work, orgId);
  };
  return {
    usersAdded: follow,
    usersRestricted: leave,
    // Newcomers get to know everybody in the chat, the others only them.
    placeMembersChanged: (work, { id }, userIds) => {
      if (chatById(context.db, id)) {
        const changed = new Set(userIds);
        const members = memberIdsOf(context, id);
        const newcomers = members.filter((userId) => changed.has(userId));
        const present = members.filter((userId) => !changed.has(userId));
        introduce(work, newcomers, members);
        introduce(work, present, newcomers);
      }
    },
    usersRemoved: (work, orgId, userIds) => {
      const hasOwnPeople = context.db.get(
        'SELECT 1 FROM users WHERE home_user_id IS NULL AND id IN (SELECT value FROM json_each(?))',
        JSON.stringify(userIds),
      );
      // Visitors leave because of their connections, which are in line already.
      if (hasOwnPeople) {
        leave(work, orgId, userIds);
      }
    },
  };
};

/** Whoever leaves their org, or stays there as a guest, has to be added anew if they come back. */
function endMemberships(work: Work, userIds: readonly string[]): void {
  const { db } = work.context;
  const ids = JSON.stringify(userIds);
  const connections = findConnections(
    db,
    `id IN (SELECT connection_id FROM connection_members
            WHERE ended_at IS NULL AND user_id IN (SELECT value FROM json_each(?)))`,
    ids,
  );
  db.run(
    `UPDATE connection_members SET ended_at = ?
     WHERE ended_at IS NULL AND user_id IN (SELECT value FROM json_each(?))`,
    nextTime(),
    ids,
  );
  connections.forEach((connection) =>
    tellReaders(work, connection, {
      type: 'ExternalConnectionMembersRemoved',
      externalConnectionId: connection.id,
      principalOrgId: connection.invitedId ?? '',
    }),
  );
}

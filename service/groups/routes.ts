/*
 * Registers the endpoints for reading and managing user groups below an org's path. Handlers that
 * change a group first pass requireOwnerOrAdmin, either directly or through editableGroupIn, which
 * also turns away groups that aren't 'Static'. Looking a group up with groupIn ties it to the
 * caller's org. Membership changes work out the whole new list of members and leave the
 * difference, the writing and the events to setGroupMembers.
 */
import { FastifyInstance } from 'fastify';

import type { UserGroup } from '@common/protocol/people-records';

import { requireOwnerOrAdmin } from '../accounts/rights';
import { sightOf } from '../connections/sight';
import { ServiceContext } from '../core/context';
import { Call, endpoints } from '../core/endpoints';
import {
  isCount,
  isIdList,
  isName,
  isText,
  orNull,
  readFields,
  required,
  requiredField,
} from '../core/fields';
import { forbidden, notFound } from '../core/http-error';
import { activeMembers, memberOf } from '../people/users';
import {
  changeGroup,
  createGroup,
  deleteGroup,
  groupIdsOfUser,
  memberIdsOfGroup,
  setGroupMembers,
  userGroupById,
  userGroupsOfOrg,
} from './user-groups';

/** Everybody can read the groups of their org. Owners and admins manage those that are filled by hand. */
export function userGroupRoutes(app: FastifyInstance, context: ServiceContext): void {
  const on = endpoints(app, context, '/adminapi/v1/orgs/:orgId');
  on.get('/userGroups', ({ context, caller }) => userGroupsOfOrg(context, caller.orgId));
  on.get('/userGroups/:groupId', (call) => groupIn(call));
  on.get('/userGroups/:groupId/memberships', (call) => {
    const sight = sightOf(call);
    // Members whose groups the caller may not know are dropped without an error, so the list can
    // be shorter than the userCount of the same group.
    return memberIdsOfGroup(call.context, groupIn(call).id)
      .filter((userId) => sight.knowsGroupsOf(userId))
      .map((userId) => ({ userId }));
  });
  on.get('/users/:userId/userGroups', (call) => {
    const { id } = memberOf(context, call.caller.orgId, call.params.userId);
    return sightOf(call).knowsGroupsOf(id) ? groupIdsOfUser(context, id) : [];
  });

  on.create('/userGroups', (call) => {
    const { context, caller, publish } = call;
    requireOwnerOrAdmin(context, caller);
    const { name, ...icon } = looksIn(call.body);
    const id = createGroup(context, caller.orgId, {
      ...icon,
      name: required(name, 'name'),
      groupType: 'Static',
    });
    // The group is read back after the insert so that the event carries what was stored, such as
    // the first rowVersion and the counts. Its id moves to groupId, the name that the event uses.
    const { id: groupId, ...group } = groupIn({ ...call, params: { groupId: id } });
    publish({ orgId: caller.orgId }, { type: 'UserGroupCreated', groupId, ...group });
    return id;
  });
  on.patch('/userGroups/:groupId', (call) => {
    const group = editableGroupIn(call);
    const changes = looksIn(call.body);
    const looks = {
      name: changes.name ?? group.name,
      iconEmoji: changes.iconEmoji === undefined ? group.iconEmoji : changes.iconEmoji,
      iconColor: changes.iconColor === undefined ? group.iconColor : changes.iconColor,
    };
    changeGroup(call.context, group.id, looks);
    call.publish({ orgId: group.orgId }, { type: 'UserGroupUpdated', groupId: group.id, ...looks });
  });
  on.delete('/userGroups/:groupId', (call) => deleteGroup(call, editableGroupIn(call)));

  on.post('/userGroups/:groupId/memberships', (call) => {
    const group = editableGroupIn(call);
    const added = activeMembers(call.context, group.orgId, idsIn(call.body)).map(({ id }) => id);
    // People who are in the group already may be named again, because setGroupMembers puts the
    // list into a Set: a and b with b and c added become a, b and c, and just c is inserted.
    const members = [...memberIdsOfGroup(call.context, group.id), ...added];
    setGroupMembers(call, group, members);
  });
  on.delete('/userGroups/:groupId/memberships', (call) => {
    const group = editableGroupIn(call);
    const removed = new Set(idsIn(call.body));
    const left = memberIdsOfGroup(call.context, group.id).filter((id) => !removed.has(id));
    setGroupMembers(call, group, left);
  });
}

const idsIn = (body: unknown) => requiredField(body, 'userIds', isIdList);

const looksIn = (body: unknown) =>
  readFields(body, { name: isName, iconEmoji: orNull(isText), iconColor: orNull(isCount) });

function groupIn({ context, caller, params }: Call<'groupId'>): UserGroup {
  const group = userGroupById(context, params.groupId);
  // An unknown id gives undefined, which differs from any org id, so it ends in the same answer as
  // a group of another org. A caller can't tell the two apart.
  if (group?.orgId !== caller.orgId) {
    throw notFound('There is no such group.');
  }
  return group;
}

function editableGroupIn(call: Call<'groupId'>): UserGroup {
  requireOwnerOrAdmin(call.context, call.caller);
  const group = groupIn(call);
  if (group.groupType !== 'Static') {
    throw forbidden('This group is managed by the system.');
  }
  return group;
}

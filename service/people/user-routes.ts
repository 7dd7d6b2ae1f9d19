import type { User } from '@common/protocol/people-records';
import type { ScopedRole } from '@common/protocol/permission';

import { isOwnerOrAdmin, permissionsOf } from '../accounts/rights';
import { sightOf } from '../connections/sight';
import { Call, Endpoints } from '../core/endpoints';
import { isIdList, required, requiredField } from '../core/fields';
import { forbidden, notFound } from '../core/http-error';
import { changeRoles, convertGuests, removeUsers } from './administration';
import { removePicture, storeSentPicture } from './pictures';
import { profileChanges } from './profile-changes';
import {
  activeMembers,
  changeProfile,
  memberOf,
  userById,
  userUpdated,
  usersOfOrg,
  visitorsNamedAs,
} from './users';

/** People of one org: reading them, their profiles, roles and pictures. */
export function userRoutes(on: Endpoints): void {
  const idsIn = (body: unknown) => requiredField(body, 'userIds', isIdList);

  on.get('/users', ({ context, caller }) => usersOfOrg(context, caller.orgId));
  on.post('/users/search', ({ context, caller, body }) => activeMembers(context, caller.orgId, idsIn(body)));
  on.get('/users/:userId', ({ context, caller, params }) => memberOf(context, caller.orgId, params.userId));

  on.get('/users/:userId/permissions', (call) => permissionsOf(self(call)));
  on.get('/users/:userId/scopedRoles', (call) => scopedRoles(call, required(call.query['scope'], 'scope')));

  on.patch('/users/:userId', (call) => {
    const user = memberOf(call.context, call.caller.orgId, call.params.userId);
    const changes = profileChanges(call, user);
    const { firstName, lastName, fullName } = changes;
    // Who goes by another name where they visit keeps it, as everybody keeps all other details there.
    const namesakes = fullName ? visitorsNamedAs(call.context, user) : [];
    changeProfile(call.context, user.id, changes);
    tellOfUser(call, user.id);
    for (const { id, orgId } of namesakes) {
      changeProfile(call.context, id, { firstName, lastName, fullName });
      tellOfUser(call, id, orgId);
    }
  });
  on.post('/users/:userId/photo', (call) => {
    const user = selfOrManaged(call);
    storeSentPicture(call, user.id);
    tellOfUser(call, user.id);
  });
  on.delete('/users/:userId/photo', (call) => {
    const user = selfOrManaged(call);
    removePicture(call.context.db, user.id);
    tellOfUser(call, user.id);
  });

  on.put('/users/:userId/roles', (call) =>
    changeRoles(call, call.params.userId, requiredField(call.body, 'roles', isIdList)),
  );
  on.post('/users/convertToGuestAccounts', (call) => convertGuests(call, idsIn(call.body), true));
  on.post('/users/convertFromGuestAccounts', (call) => convertGuests(call, idsIn(call.body), false));
  on.delete('/users/:userId', (call) => removeUsers(call, [call.params.userId]));
  on.delete('/users', (call) => removeUsers(call, idsIn(call.body)));
}

/** The caller, if the path names them. Nobody can ask for the permissions of somebody else. */
export function self({ context, caller, params }: Call<'userId'>): User {
  if (params.userId !== caller.userId) {
    throw forbidden();
  }
  return memberOf(context, caller.orgId, caller.userId);
}

/** The person in the path, for what only those get who know them. */
export function acquaintance(call: Call<'userId'>): User {
  const user = memberOf(call.context, call.caller.orgId, call.params.userId);
  if (!sightOf(call).knows(user.id)) {
    throw notFound('There is no such person.');
  }
  return user;
}

function selfOrManaged({ context, caller, params }: Call<'userId'>): User {
  const user = memberOf(context, caller.orgId, params.userId);
  if (user.id !== caller.userId && !isOwnerOrAdmin(userById(context, caller.userId))) {
    throw forbidden();
  }
  return user;
}

function tellOfUser({ context, caller, publish }: Call, userId: string, orgId = caller.orgId): void {
  activeMembers(context, orgId, [userId]).forEach((user) => publish({ orgId }, userUpdated(user)));
}

/** The user's roles on a scope and on everything below it. */
function scopedRoles(call: Call<'userId'>, scope: string): ScopedRole[] {
  const user = self(call);
  const { orgId } = call.caller;
  const all = [
    { scope: `orgs/${orgId}`, role: { permissions: permissionsOf(user) } },
    ...call.context.peopleExtensions.flatMap((extension) => extension.scopedRoles?.(user.id, orgId) ?? []),
  ];
  return all.filter((role) => role.scope === scope || role.scope.startsWith(`${scope}/`));
}

import type { UserPresence } from '@common/protocol/people-records';

import { sightOf } from '../connections/sight';
import { Call, Endpoints } from '../core/endpoints';
import { isIdList, isOneOf, requiredField } from '../core/fields';
import { acquaintance, self } from './user-routes';
import { userIdsOfOrg } from './users';

/**
 * Presence and "do not disturb". Clients expect both in the chat's API and not in that of the administration.
 */
export function presenceRoutes(on: Endpoints): void {
  on.get('/views/internalUserPresences/:userId', (call) => presenceOf(call, acquaintance(call).id));
  on.post('/views/internalUserPresences', (call) => {
    const wanted = new Set(requiredField(call.body, 'userIds', isIdList));
    const sight = sightOf(call);
    return userIdsOfOrg(call.context, call.caller.orgId)
      .filter((id) => wanted.has(id) && sight.knows(id))
      .map((id) => presenceOf(call, id));
  });
  on.post('/userInternalManualPresence/users/:userId', (call) => {
    self(call);
    const presence = requiredField(call.body, 'presence', isOneOf('Active', 'Away'));
    call.context.presence.choose(call, call.caller, presence);
  });
}

function presenceOf({ context }: Call, userId: string): UserPresence {
  return {
    userId,
    internalPresence: context.presence.isActive(userId) ? 'Active' : 'Away',
    isDoNotDisturbActive: context.peopleExtensions.some((extension) =>
      extension.isDoNotDisturbActive?.(userId),
    ),
  };
}

import { Signal, computed } from '@angular/core';

import { Integration } from '@common/protocol/org-records';

import { IdentityAvatar, buildIdentityAvatar } from '../identity-avatar/identity-avatar';
import { OrgUser } from './org-user';

/**
 * How each person is drawn, by user id. A person keeps the same object until their own record or app changes,
 * so that a change of one person doesn't redraw everybody's messages.
 */
export function identityAvatars(
  users: Signal<readonly OrgUser[]>,
  botIntegrations: Signal<ReadonlyMap<string, Integration>>,
): Signal<ReadonlyMap<string, IdentityAvatar>> {
  const drawn = new WeakMap<OrgUser, { integration?: Integration; avatar: IdentityAvatar }>();
  const avatarOf = (user: OrgUser, integration?: Integration) => {
    const former = drawn.get(user);
    if (former && former.integration === integration) {
      return former.avatar;
    }
    const avatar = buildIdentityAvatar({ user, integration });
    drawn.set(user, { integration, avatar });
    return avatar;
  };
  return computed(() => {
    const integrations = botIntegrations();
    return new Map(users().map((user) => [user.id, avatarOf(user, integrations.get(user.id))]));
  });
}

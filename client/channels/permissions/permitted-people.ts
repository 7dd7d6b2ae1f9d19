import { computed, effect, inject } from '@angular/core';

import { isLive } from '@client/chat/store/members/members';
import { ChatMembership, SpaceMembership } from '@client/core/records/chat-records';
import { UsersFacade } from '@client/orgs/users/users.facade';

/** Several choices in a row go out together. */
export const PAUSE_IN_CHOOSING_MS = 100;

/** The members of a channel or space, to whom something can be allowed. For fields. */
export function permittedPeople(
  place: () => { readonly memberships?: readonly (ChatMembership | SpaceMembership)[] },
) {
  const users = inject(UsersFacade);
  const ids = computed(() => (place().memberships ?? []).filter(isLive).map(({ user }) => user.id));
  effect(() => users.loadUsersByIds(ids()));
  return computed(() => ids().flatMap((id) => users.usersMap().get(id) ?? []));
}

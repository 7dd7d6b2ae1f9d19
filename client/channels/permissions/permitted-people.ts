import { computed, effect, inject } from '@angular/core';

import { isLive } from '@client/chat/store/members/members';
import { ChatMembership, SpaceMembership } from '@client/core/records/chat-records';
import { UsersFacade } from '@client/orgs/users/users.facade';

/** The delay before a choice is saved, so that several choices in a row need only one request. */
export const PAUSE_IN_CHOOSING_MS = 100;

/** The people who can be chosen in the rules of a channel or space: its present members. Call it in a field initializer. */
export function permittedPeople(
  place: () => { readonly memberships?: readonly (ChatMembership | SpaceMembership)[] },
) {
  const users = inject(UsersFacade);
  const ids = computed(() => (place().memberships ?? []).filter(isLive).map(({ user }) => user.id));
  effect(() => users.loadUsersByIds(ids()));
  return computed(() => ids().flatMap((id) => users.usersMap().get(id) ?? []));
}

import { computed, effect, inject } from '@angular/core';

import { memberIds } from '@client/chat/store/members/members';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ChatMembership, SpaceMembership } from '@common/protocol/chat-records';

/** The people who can be chosen in the rules of a channel or space: its present members. Call it in a field initializer. */
export function permittedPeople(
  place: () => { readonly memberships?: readonly (ChatMembership | SpaceMembership)[] },
) {
  const users = inject(UsersFacade);
  const ids = computed(() => memberIds(place().memberships));
  effect(() => users.loadUsersByIds(ids()));
  return computed(() => ids().flatMap((id) => users.usersMap().get(id) ?? []));
}

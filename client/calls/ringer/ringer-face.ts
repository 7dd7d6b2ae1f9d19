/*
 * Derives the title, avatars and label of a ringer from the call, the chats, the users and the
 * orgs. An effect asks for the users that the ringer is about to show, and the face is computed
 * again as they arrive in the users map. Until then, fallbacks fill the gaps. The result is one
 * computed signal that picks between an invitation, a call in another org and a call in a chat of
 * the current org.
 */
import { Signal, computed, effect, inject, untracked } from '@angular/core';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { RingingCall } from '@client/chat/store/calls/chat-calls';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { OrgUser } from '@client/orgs/users/org-user';
import { UsersFacade } from '@client/orgs/users/users.facade';

export interface RingerAvatar {
  readonly name: string | undefined;
  readonly src?: string | null;
  readonly srcVersion?: number;
  readonly color: number;
  readonly isDeleted?: boolean;
  readonly isOrg?: boolean;
}

/** What a ringer shows: who calls, and where. */
export interface RingerFace {
  readonly title: 'Incoming Call' | 'Join Call';
  readonly avatars: readonly RingerAvatar[];
  readonly label: string;
}

/** Gives what a ringer shows of this call. Use it in a field of the ringer: it uses `inject`. */
export function ringerFace(call: Signal<RingingCall>): Signal<RingerFace> {
  const chats = inject(HalvioDataState).channelMap;
  const { inviteRingerParticipantCounts } = inject(HalvioFacade);
  const users = inject(UsersFacade);
  const { currentUserId } = inject(AuthFacade);
  const { orgsMap } = inject(OrgsFacade);

  // The people in the chat besides oneself, without those whose membership has ended. It is empty
  // if the chat isn't known.
  const others = computed(() => {
    const { memberships = [] } = chats().get(call().channelId ?? '') ?? {};
    return memberships
      .filter(({ user, endedDateTime }) => user.id !== currentUserId() && !endedDateTime)
      .map(({ user }) => user);
  });
  effect(() => {
    const { isInvite, invitedByUserId, crossOrgId } = call();
    // An invitation needs only its inviter. If there is none, the filter drops the empty id and
    // the list is empty.
    const shown = isInvite ? [invitedByUserId ?? ''].filter(Boolean) : others().map(({ id }) => id);
    if (!crossOrgId) {
      // Untracked, so that signals read while loading don't become dependencies and run this
      // effect again.
      untracked(() => users.loadUsersByIds(shown));
    }
  });

  const org = computed(() => orgsMap().get(call().crossOrgId ?? ''));
  // Also stands in for an inviter who isn't loaded. An org that isn't in the map shows as `Call`
  // with colour 1.
  const orgAvatar = computed((): RingerAvatar => ({
    name: org()?.name ?? 'Call',
    src: org()?.logoUrl,
    srcVersion: org()?.logoVersion ?? 1,
    color: org()?.avatarColor ?? 1,
    isOrg: true,
  }));
  const where = computed(() =>
    org()?.name ? `in the ${org()?.name} organization` : 'in another organization',
  );

  // A plain function, so the signals it reads are tracked by the computed that calls it, and only
  // while the call is an invitation.
  const invitation = (): RingerFace => {
    const { callId, crossOrgId, invitedByUserId = '' } = call();
    const inviter = users.usersMap().get(invitedByUserId);
    const count = inviteRingerParticipantCounts().get(callId) ?? 0;
    // The other org takes precedence over the number of people. In the current org, a count of 3
    // gives `Someone invited you to a call with 3 people` if the inviter isn't known, while 0 or 1
    // adds nothing.
    const detail = crossOrgId ? ` ${where()}` : count > 1 ? ` with ${count} people` : '';
    return {
      title: 'Incoming Call',
      avatars: [inviter ? avatarOf(inviter) : orgAvatar()],
      label: `${inviter?.displayName ?? 'Someone'} invited you to a call${detail}`,
    };
  };
  // Prefers the loaded user and falls back to the one in the membership, so that the avatars are
  // there before loading is done.
  const callInChat = (): RingerFace => ({
    title: 'Join Call',
    avatars: others().map((user) => avatarOf(users.usersMap().get(user.id) ?? user)),
    label: chats().get(call().channelId ?? '')?.name ?? '',
  });
  return computed(() => {
    const { isInvite, crossOrgId } = call();
    if (isInvite) {
      return invitation();
    }
    return crossOrgId
      ? { title: 'Incoming Call', avatars: [orgAvatar()], label: `Call ${where()}` }
      : callInChat();
  });
}

/**
 * Only an explicit `false` counts as deleted. A partly loaded user without `isActive` is shown as
 * usual, by first name if there is no display name.
 */
function avatarOf(person: Partial<OrgUser>): RingerAvatar {
  return person.isActive === false
    ? { name: 'Deleted User', srcVersion: 1, color: 1, isDeleted: true }
    : {
        name: person.displayName ?? person.firstName,
        src: person.photoUrl,
        srcVersion: person.photoVersion,
        color: person.avatarColor ?? 1,
      };
}

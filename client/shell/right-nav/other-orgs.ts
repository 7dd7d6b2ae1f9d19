import { Signal, computed, inject } from '@angular/core';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ExternalUnread } from '@common/protocol/chat-records';
import { Org } from '@common/protocol/people-records';

export type Unreads = Pick<ExternalUnread, 'unreadMessages' | 'unreadMentions'>;

/** Another org of the person, with the number of unread messages there. */
export type OtherOrg = Org & Unreads;

interface OrgOrder {
  readonly pinnedIds: readonly string[];
  /** When the person last signed in to each org, in milliseconds. */
  readonly lastLogins: Readonly<Record<string, number>>;
}

/** The person's other orgs: pinned ones in their own order, then the rest by the last visit. */
export function otherOrgs(
  orgs: readonly Org[],
  currentOrgId: string | undefined,
  unreads: ReadonlyMap<string, ExternalUnread>,
  { pinnedIds, lastLogins }: OrgOrder,
): OtherOrg[] {
  if (!currentOrgId) {
    return [];
  }
  const placeOf = ({ id }: Org) => (pinnedIds.includes(id) ? pinnedIds.indexOf(id) : pinnedIds.length);
  const visitOf = ({ id }: Org) => lastLogins[id] ?? 0;
  return orgs
    .filter(({ id }) => id !== currentOrgId)
    .map((org) => {
      const { unreadMessages = 0, unreadMentions = 0 } = unreads.get(org.id) ?? {};
      return { ...org, unreadMessages, unreadMentions };
    })
    .sort((a, b) => placeOf(a) - placeOf(b) || visitOf(b) - visitOf(a));
}

/** The other orgs of the person who is signed in. Use it in a field. */
export function ownOtherOrgs(): Signal<readonly OtherOrg[]> {
  const [orgs, auth, data] = [inject(OrgsFacade), inject(AuthFacade), inject(HalvioDataState)];
  return computed(() =>
    otherOrgs(orgs.orgs(), auth.currentOrgId(), data.externalUnreadMap(), {
      pinnedIds: data.personSettings().pinnedOrgs ?? [],
      lastLogins: auth.orgLastLoginMap(),
    }),
  );
}

export function sumOfUnreads(all: readonly Unreads[]): Unreads {
  return all.reduce(
    (sum, one) => ({
      unreadMessages: sum.unreadMessages + one.unreadMessages,
      unreadMentions: sum.unreadMentions + one.unreadMentions,
    }),
    { unreadMessages: 0, unreadMentions: 0 },
  );
}

import { ExternalUnread } from '@common/protocol/chat-records';
import { Org } from '@common/protocol/people-records';

export const MAX_PINNED_ORGS = 3;

export interface OrgRow {
  readonly org: Org;
  readonly unreadMessages: number;
  readonly unreadMentions: number;
}

interface OwnOrgs {
  readonly orgs: readonly Org[];
  /** The pinned orgs in the person's own order. Some may be orgs that they have left. */
  readonly pinnedIds: readonly string[];
  readonly unreads: ReadonlyMap<string, ExternalUnread>;
  /** When the person last signed in to each org, in milliseconds. */
  readonly lastLogins: Readonly<Record<string, number>>;
}

/** The orgs whose name contains the text: pinned ones as they were ordered, the others by the last visit. */
export function orgRows({ orgs, pinnedIds, unreads, lastLogins }: OwnOrgs, searchText: string) {
  const wanted = searchText.trim().toLowerCase();
  const rows = orgs
    .filter(({ name }) => name.toLowerCase().includes(wanted))
    .map((org): OrgRow => {
      const { unreadMessages = 0, unreadMentions = 0 } = unreads.get(org.id) ?? {};
      return { org, unreadMessages, unreadMentions };
    });
  return {
    pinned: pinnedIds.flatMap((id) => rows.find(({ org }) => org.id === id) ?? []),
    others: rows
      .filter(({ org }) => !pinnedIds.includes(org.id))
      .sort((a, b) => (lastLogins[b.org.id] ?? 0) - (lastLogins[a.org.id] ?? 0)),
  };
}

/** The pinned ids with another one. The limit counts all of them, also those of orgs that the person has left. */
export const withPinned = (pinnedIds: readonly string[], orgId: string): readonly string[] =>
  pinnedIds.includes(orgId) || pinnedIds.length >= MAX_PINNED_ORGS ? pinnedIds : [...pinnedIds, orgId];

/**
 * The pinned ids after a row was moved. A search shows only some of them, and orgs that the person has left never
 * show, so the new place is that among the shown ones.
 */
export function movePinned(
  pinnedIds: readonly string[],
  shownIds: readonly string[],
  movedId: string,
  to: number,
): readonly string[] {
  const goal = shownIds[to] ?? '';
  if (movedId === goal || !pinnedIds.includes(movedId) || !pinnedIds.includes(goal)) {
    return pinnedIds;
  }
  const others = pinnedIds.filter((id) => id !== movedId);
  const isDown = shownIds.indexOf(movedId) < to;
  return others.toSpliced(others.indexOf(goal) + (isDown ? 1 : 0), 0, movedId);
}

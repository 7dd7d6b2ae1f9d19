import { withoutKey } from '@client/core/utils/without-key';
import { ActivityItem } from '@common/protocol/activity-records';

import { ActivityFilter, matchesActivityFilter } from './activity-filter';

/** The entries of one filter that are loaded, newest first. */
export interface ActivityFeed {
  readonly filter: ActivityFilter;
  readonly items: readonly ActivityItem[];
  /** Whether the first page has arrived. */
  readonly loaded: boolean;
  /** Whether there are older entries than these. */
  readonly hasMore: boolean;
  /** The newest known version of each entry, also of those that aren't in the list or are gone. */
  readonly versions: ReadonlyMap<string, number>;
  /** The entries that events have brought since the page on its way was asked for. The page may not have them yet. */
  readonly pushed: ReadonlyMap<string, ActivityItem>;
}

export const emptyFeed = (filter: ActivityFilter): ActivityFeed => ({
  filter,
  items: [],
  loaded: false,
  hasMore: false,
  versions: new Map(),
  pushed: new Map(),
});

const byTime = (a: ActivityItem, b: ActivityItem): number =>
  compareTexts(b.activityDateTime, a.activityDateTime) || compareTexts(b.id, a.id);
const compareTexts = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0);

/** Joins two lists. Of an entry that both have, the incoming one counts. */
function merged(base: readonly ActivityItem[], incoming: readonly ActivityItem[]): readonly ActivityItem[] {
  return [...new Map([...base, ...incoming].map((item) => [item.id, item])).values()].sort(byTime);
}

/**
 * The versions with this one noted; nothing if it isn't newer than the known one. Entries without a version always
 * count.
 */
function accepted(
  { versions }: ActivityFeed,
  id: string,
  version: number | undefined,
): ActivityFeed['versions'] | undefined {
  const known = versions.get(id);
  if (version === undefined) {
    return versions;
  }
  return known === undefined || version > known ? new Map(versions).set(id, version) : undefined;
}

/** A new or changed entry. `isLoading` tells that a page is on its way. */
export function withUpdate(feed: ActivityFeed, item: ActivityItem, isLoading: boolean): ActivityFeed {
  const versions = accepted(feed, item.id, item.version);
  if (!versions) {
    return feed;
  }
  // An entry that shows stays, even if it no longer matches: what was just read must not vanish.
  const isHere = feed.items.some(({ id }) => id === item.id);
  const isShown = feed.loaded && (isHere || belongs(feed, item, feed.items));
  return {
    ...feed,
    versions,
    ...(isLoading && { pushed: new Map(feed.pushed).set(item.id, item) }),
    ...(isShown && { items: merged(feed.items, [item]) }),
  };
}

/**
 * Whether the entry belongs among those that are loaded. An older one comes with its own page: others would be missing
 * between.
 */
function belongs(
  { filter, hasMore }: Pick<ActivityFeed, 'filter' | 'hasMore'>,
  item: ActivityItem,
  items: readonly ActivityItem[],
): boolean {
  const oldest = items.at(-1)?.activityDateTime ?? '';
  return matchesActivityFilter(filter, item) && (!hasMore || item.activityDateTime >= oldest);
}

export function withRemoval(
  feed: ActivityFeed,
  { id, version }: { readonly id: string; readonly version?: number },
): ActivityFeed {
  const versions = accepted(feed, id, version);
  const others = (item: ActivityItem) => item.id !== id;
  return versions
    ? {
        ...feed,
        versions,
        pushed: withoutKey(feed.pushed, id),
        items: feed.items.some((item) => item.id === id) ? feed.items.filter(others) : feed.items,
      }
    : feed;
}

/**
 * The entries of a page, with newer ones in the place of those that have changed since the service read it. Those that are
 * gone by now are left out.
 */
function current(
  { filter, items, versions, pushed }: ActivityFeed,
  page: readonly ActivityItem[],
  isFirst: boolean,
): readonly ActivityItem[] {
  const here = new Map(items.map((item) => [item.id, item]));
  return page.flatMap((item) => {
    if (item.version === undefined || item.version >= (versions.get(item.id) ?? item.version)) {
      return [item];
    }
    const newer = pushed.get(item.id);
    const stays = newer && (!isFirst || matchesActivityFilter(filter, newer));
    return (newer ? stays && newer : here.get(item.id)) || [];
  });
}

const withVersionsOf = (versions: ActivityFeed['versions'], items: readonly ActivityItem[]) =>
  new Map([
    ...versions,
    ...items.flatMap(({ id, version }) => (version === undefined ? [] : [[id, version] as const])),
  ]);

/** The first page replaces what was there, except for what has arrived since it was asked for. */
export function withFirstPage(
  feed: ActivityFeed,
  page: readonly ActivityItem[],
  hasMore: boolean,
): ActivityFeed {
  const items = merged([], current(feed, page, true));
  const { filter } = feed;
  const additions = [...feed.pushed.values()].filter((item) => belongs({ filter, hasMore }, item, items));
  return {
    ...feed,
    items: merged(additions, items),
    loaded: true,
    hasMore,
    versions: withVersionsOf(feed.versions, items),
    pushed: new Map(),
  };
}

export function withNextPage(
  feed: ActivityFeed,
  page: readonly ActivityItem[],
  hasMore: boolean,
): ActivityFeed {
  const items = current(feed, page, false);
  return {
    ...feed,
    items: merged(feed.items, items),
    hasMore,
    versions: withVersionsOf(feed.versions, items),
    pushed: new Map(),
  };
}

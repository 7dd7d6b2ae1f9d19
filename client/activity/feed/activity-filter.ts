import {
  ActivityItem,
  ActivityItemType,
  ActivityQuery,
  ActivitySummary,
} from '@common/protocol/activity-records';

import { DEFAULT_ACTIVITY_FILTER } from '../activity-api';

interface Filter {
  readonly query: ActivityQuery;
  readonly matches: (item: ActivityItem) => boolean;
  /** The field of the summary with the number of unread entries. Reactions are never unread. */
  readonly countField?: keyof ActivitySummary;
}

const NONE: ActivityQuery = {
  includeDms: false,
  includeMentions: false,
  includeThreadMessages: false,
  includeReplies: false,
  includeReactions: false,
  onlyShowUnread: false,
};

const ofType = (
  type: ActivityItemType,
  flag: keyof ActivityQuery,
  countField?: keyof ActivitySummary,
): Filter => ({ query: { ...NONE, [flag]: true }, matches: (item) => item.type === type, countField });

/** The filters by their names, in the order in which they stand. */
const FILTERS = {
  All: { query: DEFAULT_ACTIVITY_FILTER, matches: () => true, countField: 'unreadCount' },
  Unread: {
    query: { ...DEFAULT_ACTIVITY_FILTER, onlyShowUnread: true },
    matches: ({ unreadCount, type }) => unreadCount > 0 && type !== 'Reaction',
    countField: 'unreadCount',
  },
  DMs: ofType('DirectMessage', 'includeDms', 'dms'),
  Mentions: ofType('Mention', 'includeMentions', 'mentions'),
  Replies: ofType('Reply', 'includeReplies', 'replies'),
  Threads: ofType('ThreadMessage', 'includeThreadMessages', 'threadMessages'),
  Reactions: ofType('Reaction', 'includeReactions'),
} satisfies Record<string, Filter>;

export type ActivityFilter = keyof typeof FILTERS;

export const ACTIVITY_FILTERS = Object.keys(FILTERS) as readonly ActivityFilter[];

export const isActivityFilterKey = (key: string | null): key is ActivityFilter =>
  key !== null && Object.hasOwn(FILTERS, key);

export const activityQueryForFilter = (filter: ActivityFilter): ActivityQuery => FILTERS[filter].query;

export const matchesActivityFilter = (filter: ActivityFilter, item: ActivityItem): boolean =>
  FILTERS[filter].matches(item);

/** How many entries of a filter are unread; nothing if there are none. */
export function unreadCountOf(filter: ActivityFilter, summary: ActivitySummary | null): number | undefined {
  const { countField }: Filter = FILTERS[filter];
  return (countField && summary?.[countField]) || undefined;
}

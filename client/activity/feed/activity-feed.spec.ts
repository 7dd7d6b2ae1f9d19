import { ActivityItem } from '@common/protocol/activity-records';

import {
  ActivityFeed,
  emptyFeed,
  withFirstPage,
  withNextPage,
  withRemoval,
  withUpdate,
} from './activity-feed';
import { ActivityFilter } from './activity-filter';

const entry = (
  id: string,
  minute: number,
  version = 1,
  fields: Partial<ActivityItem> = {},
): ActivityItem => ({
  id,
  version,
  type: 'Mention',
  activityDateTime: `2026-03-02T08:${String(minute).padStart(2, '0')}:00.000Z`,
  chatType: 'Public',
  channelId: 'channel',
  messageId: id,
  message: { id, chatId: 'channel', body: [], createdDateTime: '' },
  isUnread: true,
  unreadCount: 1,
  ...fields,
});

const loaded = (items: readonly ActivityItem[], { filter = 'All' as ActivityFilter, hasMore = false } = {}) =>
  withFirstPage(emptyFeed(filter), items, hasMore);
const shown = ({ items }: ActivityFeed) => items.map(({ id, version }) => `${id}${version}`).join(' ');

it('stands newest first, and entries of the same moment by their ids', () => {
  expect(shown(loaded([entry('a', 1), entry('c', 2), entry('b', 2)]))).toBe('c1 b1 a1');
});

it('takes from events only what is newer, and from pages also what is equal', () => {
  const feed = loaded([entry('a', 1, 5)]);
  expect(withUpdate(feed, entry('a', 9, 5), false)).toBe(feed);
  expect(withUpdate(feed, entry('a', 9, 4), false)).toBe(feed);
  expect(shown(withUpdate(feed, entry('a', 9, 6), false))).toBe('a6');
  expect(withNextPage(feed, [entry('a', 9, 5)], false).items[0]?.activityDateTime).toContain('08:09');
  expect(shown(withNextPage(feed, [entry('a', 1, 4)], false))).toBe('a5');
});

it('keeps a removed entry away when a late page still has it', () => {
  const feed = withRemoval(loaded([entry('b', 2), entry('a', 1)]), { id: 'a', version: 2 });
  expect(shown(feed)).toBe('b1');
  expect(shown(withFirstPage(feed, [entry('b', 2), entry('a', 1)], false))).toBe('b1');
  expect(shown(withUpdate(feed, entry('a', 1, 3), false))).toBe('b1 a3');
});

it('leaves what was just read among the unread ones, but adds nothing that is read', () => {
  const read = { isUnread: false, unreadCount: 0 };
  const feed = loaded([entry('a', 1)], { filter: 'Unread' });
  expect(shown(withUpdate(feed, entry('a', 1, 2, read), false))).toBe('a2');
  expect(shown(withUpdate(feed, entry('b', 2, 2, read), false))).toBe('a1');
  expect(shown(withUpdate(feed, entry('b', 2, 2, { type: 'Reaction' }), false))).toBe('a1');
});

it('adds no entry far below the loaded ones, where others would be missing between', () => {
  const feed = loaded([entry('c', 30), entry('b', 20)], { hasMore: true });
  const changed = withUpdate(feed, entry('a', 1, 2), false);
  expect(shown(changed)).toBe('c1 b1');
  // Its page may be older than the event.
  expect(shown(withNextPage(changed, [entry('a', 1, 2)], false))).toBe('c1 b1 a2');
});

it('keeps an entry that changes while the next page, which still has its old copy, is on its way', () => {
  const feed = loaded([entry('c', 30)], { hasMore: true });
  const changed = withUpdate(feed, entry('a', 1, 2), true);
  expect(shown(withNextPage(changed, [entry('b', 2), entry('a', 1)], false))).toBe('c1 b1 a2');
});

describe('what arrives while the first page is on its way', () => {
  const pushed = (feed: ActivityFeed, ...items: readonly ActivityItem[]) =>
    items.reduce((before, item) => withUpdate(before, item, true), feed);

  it('joins the page, unless it lies beyond it or is read meanwhile', () => {
    const page = [entry('d', 40), entry('c', 30), entry('b', 20)];
    const feed = pushed(
      emptyFeed('Unread'),
      entry('e', 50),
      entry('d', 40, 2),
      entry('c', 30, 2, { unreadCount: 0 }),
      entry('a', 10),
    );
    expect(shown(feed)).toBe('');
    expect(shown(withFirstPage(feed, page, true))).toBe('e1 d2 b1');
    expect(shown(withFirstPage(feed, page, false))).toBe('e1 d2 b1 a1');
  });

  it('shows at once in a list that is only read again', () => {
    const feed = pushed(loaded([entry('a', 1)]), entry('b', 2));
    expect(shown(feed)).toBe('b1 a1');
    expect(shown(withFirstPage(feed, [entry('a', 1)], false))).toBe('b1 a1');
  });
});

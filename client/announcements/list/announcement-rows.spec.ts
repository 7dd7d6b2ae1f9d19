import { Announcement } from '@common/protocol/chat-records';

import { sortedRows } from './announcement-rows';

const announcement = (id: string, fields: Partial<Announcement> = {}): Announcement => ({
  id,
  name: id,
  body: [],
  status: 'Draft',
  createdDateTime: `2027-01-0${id}T00:00:00.000Z`,
  ...fields,
});
const published = (id: string, day: number) =>
  announcement(id, { status: 'Published', publishedDateTime: `2026-12-0${day}T00:00:00.000Z` });

const announcements = [
  announcement('1', { name: 'beta', createdByUser: { id: 'u', email: 'kim@north.example' } }),
  published('2', 7),
  announcement('3', { name: 'Alpha' }),
  published('4', 5),
  announcement('5', { status: 'Deleted' }),
];

it.each([
  ['publishedDateTime', 'desc', '3124'],
  ['publishedDateTime', 'asc', '4213'],
  ['name', 'asc', '2431'],
  ['createdByName', 'asc', '1234'],
] as const)('sorts by %s, %s, without what is deleted', (sortProperty, sortDirection, ids) => {
  const rows = sortedRows(announcements, { sortProperty, sortDirection });
  expect(rows.map(({ id }) => id).join('')).toBe(ids);
});

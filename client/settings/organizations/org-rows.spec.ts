import { Org } from '@common/protocol/people-records';

import { OrgRow, movePinned, orgRows } from './org-rows';

const orgs = ['Northwind Labs', 'Lantern Studio', 'Harbour Trust', 'Meadow Clinic'].map(
  (name) => ({ id: name.charAt(0), name }) as Org,
);
const own = {
  orgs,
  pinnedIds: ['gone', 'M', 'N'],
  unreads: new Map([['L', { orgId: 'L', unreadMessages: 4, unreadMentions: 2 }]]),
  lastLogins: { H: 1, L: 2 },
};
const ids = (rows: readonly OrgRow[]) => rows.map(({ org }) => org.id).join('');

it.each([
  ['', 'MN', 'LH'],
  [' LAB', 'N', ''],
  ['t', 'N', 'LH'],
  ['nowhere', '', ''],
])('finds orgs by a part of their name: "%s"', (text, pinned, others) => {
  const rows = orgRows(own, text);
  expect([ids(rows.pinned), ids(rows.others)]).toEqual([pinned, others]);
});

it('shows what waits in an org', () => {
  expect(orgRows(own, 'lantern').others).toMatchObject([{ unreadMessages: 4, unreadMentions: 2 }]);
  expect(orgRows(own, 'harbour').others).toMatchObject([{ unreadMessages: 0, unreadMentions: 0 }]);
});

it.each([
  ['the last one to the top', ['a', 'b', 'c'], 'c', 0, 'cab'],
  ['the first one down', ['a', 'b', 'c'], 'a', 1, 'bac'],
  ['past one that is hidden by a search', ['a', 'c'], 'c', 0, 'cab'],
  ['to where it was', ['a', 'b', 'c'], 'b', 1, 'abc'],
  ['one that was unpinned meanwhile', ['a'], 'gone', 0, 'abc'],
])('moves %s', (_, shown, id, to, expected) => {
  expect(movePinned(['a', 'b', 'c'], shown, id, to).join('')).toBe(expected);
});

it('keeps the place of an org that the person has left', () => {
  expect(movePinned(['gone', 'a', 'b'], ['a', 'b'], 'b', 0)).toEqual(['gone', 'b', 'a']);
});

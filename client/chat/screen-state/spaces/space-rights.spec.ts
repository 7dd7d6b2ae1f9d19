import { SpacePermissionGroup } from '@common/protocol/chat-enums';
import { SpaceMembership } from '@common/protocol/chat-records';

import { isMembershipPartOfAllowedGroups } from './space-rights';

const ROLES = ['Owner', 'Administrator', 'Contributor', 'Guest'] as const;

it.each<[SpacePermissionGroup | undefined, boolean[]]>([
  ['Everyone', [true, true, true, true]],
  ['EveryoneExceptGuests', [true, true, true, false]],
  ['Admins', [true, true, false, false]],
  ['AdminsAndSpecificUsers', [true, true, false, false]],
  [undefined, [false, false, false, false]],
])('lets the right roles in where %s may', (group, expected) => {
  const allowed = ROLES.map((role) =>
    isMembershipPartOfAllowedGroups({ role, user: { id: 'ann' } } as SpaceMembership, { group }, new Set()),
  );
  expect(allowed).toEqual(expected);
});

it('lets in whoever is named, alone or through a group', () => {
  const guest = { role: 'Guest', user: { id: 'ann' } } as SpaceMembership;
  const may = (lists: { userIds?: string[]; userGroupIds?: string[] }) =>
    isMembershipPartOfAllowedGroups(guest, { group: 'AdminsAndSpecificUsers', ...lists }, new Set(['crew']));
  expect([
    may({ userIds: ['ann'] }),
    may({ userGroupIds: ['crew'] }),
    may({ userGroupIds: ['other'] }),
  ]).toEqual([true, true, false]);
});

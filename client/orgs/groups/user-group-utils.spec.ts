/*
 * Pins the exact wording that `UserGroupUtils` gives for warnings, warning titles, mention matches
 * and the message about leaving a channel. The expected strings are complete, so a change of
 * plural, order or punctuation fails here.
 */
import { GroupType } from '@common/protocol/people-records';

import { UserGroupUtils } from './user-group-utils';

/**
 * By default a group has one member and no outsiders, so `Team` below needs no further numbers.
 */
const group = (
  name: string,
  groupType: GroupType,
  userCount = 1,
  guestUserCount = 0,
  connectedUserCount = 0,
) => ({
  name,
  groupType,
  userCount,
  guestUserCount,
  connectedUserCount,
});

it('says who gets in with a group', () => {
  const guests = group('Guests', 'GuestDerived', 1);
  const mixed = group('Agency', 'Static', 5, 1, 2);
  // The cohort's paragraph comes first although `mixed` is passed first, and `Team` is left out
  // because it has no outsiders.
  expect(UserGroupUtils.externalAssignmentWarning([mixed, guests, group('Team', 'Static')], 'channel')).toBe(
    '"Guests" is a system-managed group of external users. Adding it will bring 1 member into this channel now, and anyone who joins the group later will be added automatically.\n\n' +
      '"Agency" contains 1 guest and 2 connected users. Adding it will grant those external users access to this channel.',
  );
  expect(UserGroupUtils.externalAssignmentWarningTitle([guests, guests])).toBe('Add system-managed groups?');
  expect(UserGroupUtils.externalAssignmentWarningTitle([mixed])).toBe('Add group with external users?');
});

it.each([
  [null, ''],
  [1, '1 member'],
  [0, '0 members'],
])('says of a group of %s: "%s"', (userCount, text) => {
  // `userCount` is set after the spread to replace the default, since the helper's parameter
  // doesn't accept null.
  const crew = { ...group('Crew', 'Static'), id: 'crew', orgId: 'org', userCount };
  expect(UserGroupUtils.userGroupToMentionMatch(crew).secondaryValue).toBe(text);
});

it.each([
  [['A'], 'the group A.\nTo leave, ask an admin to remove you from it.'],
  [['A', 'B'], 'two groups: A and B.\nTo leave, ask an admin to remove you from both.'],
  [['A', 'B', 'C'], 'three groups: A, B, and C.\nTo leave, ask an admin to remove you from all three.'],
])('explains what keeps somebody in a channel: %j', (names, text) => {
  expect(UserGroupUtils.leaveBlockedByGroupsMessage(names)).toBe(`Your membership comes from ${text}`);
});

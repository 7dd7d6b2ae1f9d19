/*
 * Runs the rules for roles through tables of cases. Each case for members names a kind of place,
 * the rights of the signed-in person and the member they look at, and the test compares the labels
 * and refusals that rulesForMember gives. A second, shorter table does the same for
 * choicesForGroup. The rights build on one another, from none, through asking only, to a role with
 * editing rights, so a case shows just what matters to it.
 */
import { MemberRole } from '@common/people/member-roles';

import {
  ManagingRole,
  PlaceKind,
  PlaceRights,
  RatedMember,
  choicesForGroup,
  rulesForMember,
} from './role-rules';

const NO_RIGHTS: PlaceRights = {
  ownRole: 'Contributor',
  canEditMembers: false,
  canEditRoles: false,
  canCreateRequests: false,
  canEditMembersFromAbove: false,
  canEditRolesFromAbove: false,
};
/**
 * May send requests but change nothing directly.
 */
const asking: PlaceRights = { ...NO_RIGHTS, canCreateRequests: true };
/**
 * All of these may edit roles, but moderators can't edit members unless the second argument says
 * so. That is why the moderator's case expects a refusal to remove even a guest.
 */
const as = (ownRole: ManagingRole, canEditMembers = ownRole !== 'Moderator'): PlaceRights => ({
  ...asking,
  ownRole,
  canEditMembers,
  canEditRoles: true,
});
/**
 * The own role stays Contributor, so whatever these rights allow comes from the level above and
 * not from a rank in the place.
 */
const fromAbove: PlaceRights = { ...asking, canEditMembersFromAbove: true, canEditRolesFromAbove: true };

/**
 * An ordinary direct member by default; a case overrides only the fields it is about.
 */
const who = (role: MemberRole, fields: Partial<RatedMember> = {}): RatedMember => ({
  role,
  roleViaGroup: false,
  isViaGroup: false,
  isLastOwner: false,
  ...fields,
});

/**
 * Parts of the refusal messages. The test looks for them inside the whole text, so the wording
 * around them can change.
 */
const LAST = 'last owner';
const GROUP = 'through a group';
const HIGHER = 'higher role';
const NO = 'permission to request';

/**
 * Per case: the offered roles in the order owner, admin, moderator, then why each is refused. The last
 * refusal is that of removal.
 */
const CASES: [string, PlaceKind, PlaceRights, RatedMember, string[], (string | undefined)[]][] = [
  [
    'an owner gives roles to a contributor',
    'Channel',
    as('Owner'),
    who('Contributor'),
    ['Make Channel Owner', 'Make Channel Admin', 'Make Channel Moderator'],
    [undefined, undefined, undefined, undefined],
  ],
  [
    'an admin can only ask to change another owner, and not remove them',
    'Channel',
    as('Administrator'),
    who('Owner'),
    [
      'Request to remove as Channel Owner',
      'Request to make Channel Admin',
      'Request to make Channel Moderator',
    ],
    [undefined, undefined, undefined, HIGHER],
  ],
  [
    'an admin takes the role of another admin',
    'Channel',
    as('Administrator'),
    who('Administrator'),
    ['Request to make Channel Owner', 'Remove as Channel Admin', 'Make Channel Moderator'],
    [undefined, undefined, undefined, undefined],
  ],
  [
    'a moderator makes moderators',
    'Channel',
    as('Moderator'),
    who('Guest'),
    ['Request to make Channel Owner', 'Request to make Channel Admin', 'Make Channel Moderator'],
    [undefined, undefined, undefined, HIGHER],
  ],
  [
    'the last owner stays',
    'Channel',
    fromAbove,
    who('Owner', { isLastOwner: true }),
    [
      'Request to remove as Channel Owner',
      'Request to make Channel Admin',
      'Request to make Channel Moderator',
    ],
    [LAST, LAST, LAST, LAST],
  ],
  [
    'a right from above the place counts for everybody there',
    'Channel',
    fromAbove,
    who('Owner'),
    ['Remove as Channel Owner', 'Make Channel Admin', 'Make Channel Moderator'],
    [undefined, undefined, undefined, undefined],
  ],
  [
    'whoever may not even ask is told so',
    'Channel',
    NO_RIGHTS,
    who('Owner'),
    [
      'Request to remove as Channel Owner',
      'Request to make Channel Admin',
      'Request to make Channel Moderator',
    ],
    [NO, NO, NO, HIGHER],
  ],
  [
    'a group’s role is changed at the group',
    'Channel',
    as('Owner'),
    who('Administrator', { roleViaGroup: true, isViaGroup: true }),
    ['Make Channel Owner', 'Remove as Channel Admin', 'Make Channel Moderator'],
    [undefined, GROUP, GROUP, GROUP],
  ],
  [
    'spaces have no moderators',
    'Space',
    asking,
    who('Contributor', { isViaGroup: true }),
    ['Request to make Space Owner', 'Request to make Space Admin'],
    [undefined, undefined, GROUP],
  ],
  [
    'an admin of a space takes the role of another one',
    'Space',
    as('Administrator'),
    who('Administrator'),
    ['Request to make Space Owner', 'Remove as Space Admin'],
    [undefined, undefined, undefined],
  ],
];

it.each(CASES)('%s', (_, kind, rights, member, labels, refusals) => {
  const { choices, removalRefusal } = rulesForMember(kind, rights, member);
  expect(choices.map(({ label }) => label)).toEqual(labels);
  // Removal is appended last to match the table: a channel's case has 4 refusals, three for roles
  // and one for removal, and a space's case has 3.
  [...choices.map(({ refusal }) => refusal), removalRefusal].forEach((refusal, index) => {
    const reason = refusals[index];
    // Where the table has undefined, the refusal must be undefined as well; otherwise the message
    // has to contain the given part.
    expect(refusal).toEqual(reason && expect.stringContaining(reason));
  });
});

// The booleans stand for owner, admin and moderator. An admin can change nothing about a group
// that is Owner, since its present role already outranks them. For a Contributor group they can
// give admin and moderator, but not owner.
it.each<[string, PlaceRights, MemberRole, boolean[]]>([
  ['an owner', as('Owner'), 'Owner', [true, true, true]],
  ['an admin', as('Administrator'), 'Owner', [false, false, false]],
  ['an admin', as('Administrator'), 'Contributor', [false, true, true]],
  ['somebody who can only ask', asking, 'Contributor', [false, false, false]],
])('%s %# may change the role of a group', (_, rights, present, mayChange) => {
  const choices = choicesForGroup('Channel', rights, present);
  expect(choices.map(({ refusal }) => !refusal)).toEqual(mayChange);
  // Refused choices keep the direct wording, even for somebody who could send requests about a
  // member.
  expect(choices.some(({ label }) => label.startsWith('Request'))).toBe(false);
});

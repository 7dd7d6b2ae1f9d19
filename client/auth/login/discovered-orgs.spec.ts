/*
 * Checks how `orgOffers` turns discovered orgs into offers: their names, whether a registration is
 * due, the sign-in methods and the colour. `discovered` builds an org with a registered member,
 * and each case overrides only the metadata that it is about.
 */
import { AuthMember, AuthOrganization, DiscoveredOrganization } from '@common/protocol/auth-records';

import { orgOffers } from './discovered-orgs';

type OrgMetadata = Partial<AuthOrganization['trusted_metadata']>;
type MemberMetadata = Partial<AuthMember['trusted_metadata']>;

/**
 * The overrides are spread last and so win over the defaults. By default the org carries no
 * registration flag, which counts as set up.
 */
function discovered(org: OrgMetadata = {}, member: MemberMetadata = {}, name = 'Ba'): DiscoveredOrganization {
  return {
    organization: {
      organization_id: 'vendor-org',
      organization_name: name,
      allowed_auth_methods: ['vendor'],
      trusted_metadata: { org_id: 'org', ...org },
    },
    membership: {
      member: { trusted_metadata: { has_completed_registration: 'True', ...member } } as AuthMember,
    },
  };
}

describe('orgOffers', () => {
  const unregistered = discovered({ has_completed_registration: 'False' });

  it('numbers the orgs that are still to be set up, when there are several', () => {
    const names = (...orgs: DiscoveredOrganization[]) => orgOffers(orgs).map(({ name }) => name);
    expect(names(unregistered, discovered())).toEqual(['New Org', 'Ba']);
    // Has to be a copy: the number comes from `indexOf`, which compares by identity, so the same
    // object twice would be "New Org (1)" both times.
    const second = { ...unregistered };
    expect(names(unregistered, discovered(), second)).toEqual(['New Org (1)', 'Ba', 'New Org (2)']);
    expect(orgOffers(undefined)).toEqual([]);
  });

  // The two flags are read differently: an org needs setup only if it says 'False', but a member
  // counts as registered only if it says 'True', so a missing member needs the registration.
  it.each([
    ['both are registered', discovered({ has_completed_registration: 'True' }), false],
    ['an org that says nothing of it is registered', discovered(), false],
    ['the org is not', unregistered, true],
    ['the member is not', discovered({}, { has_completed_registration: 'False' }), true],
    ['there is no member', { organization: discovered().organization }, true],
  ])('sends to the registration who has to finish it: %s', (_case, org, needsRegistration) => {
    expect(orgOffers([org])[0]?.needsRegistration).toBe(needsRegistration);
  });

  // Guests without a list of their own get the org's general `allowed_auth_methods`, here
  // 'vendor', and not the members' 'sso'.
  it.each([
    ['members', {}, { allowed_auth_methods: 'password|sso' }, ['password', 'sso']],
    [
      'guests',
      { is_guest_user: 'True' },
      { allowed_auth_methods: 'sso', allowed_auth_methods_for_guest_users: 'password' },
      ['password'],
    ],
    [
      'guests without ways of their own',
      { is_guest_user: 'True' },
      { allowed_auth_methods: 'sso' },
      ['vendor'],
    ],
  ] as [string, MemberMetadata, OrgMetadata, string[]][])(
    'knows the sign-in methods for %s',
    (_who, member, org, methods) => {
      expect(orgOffers([discovered(org, member)])[0]?.authMethods).toEqual(methods);
    },
  );

  // '0' parses to 0, which is falsy, so the name decides: 66 + 97 = 163, 163 % 8 = 3, and 1 more
  // gives colour 4.
  it.each([
    ['its own', '7', 'Ba', 7],
    ['that of its name', '0', 'Ba', ((66 + 97) % 8) + 1],
    ['the first for an empty name', undefined, '', 1],
  ])('gives an org a colour: %s', (_case, avatar_color, name, color) => {
    expect(orgOffers([discovered({ avatar_color }, {}, name)])[0]?.avatarColor).toBe(color);
  });
});

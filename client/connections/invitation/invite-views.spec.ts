import { firstView, viewAfterIntro } from './invite-views';

const OPEN = { orgId: 'host', recipientEmail: 'kaya@example.com' };
const TAKEN = { ...OPEN, externalOrgId: 'invited' };
const KAYA = { email: 'Kaya@Example.com', canApprove: false };
const ADMIN = { email: 'admin@example.com', canApprove: true };
const MEMBER = { ...ADMIN, canApprove: false };

it.each([
  ['the invited person in any org', OPEN, { ...KAYA, orgId: 'third' }, 'Intro', 'SelectOrg'],
  ['the invited person in the host org', OPEN, { ...KAYA, orgId: 'host' }, 'Intro', 'SelectOrg'],
  ['an admin of the host before that', OPEN, { ...ADMIN, orgId: 'host' }, 'Intro', undefined],
  ['an admin of the invited org', TAKEN, { ...ADMIN, orgId: 'invited' }, 'Intro', 'ReviewSettings'],
  ['a member of the invited org', TAKEN, { ...MEMBER, orgId: 'invited' }, 'MemberSuccess', 'MemberSuccess'],
  ['an admin of the host', TAKEN, { ...ADMIN, orgId: 'host' }, 'HostReviewSettings', 'HostReviewSettings'],
  ['a member of the host', TAKEN, { ...MEMBER, orgId: 'host' }, 'Intro', undefined],
  ['the invited person elsewhere', TAKEN, { ...KAYA, orgId: 'third' }, 'Intro', 'NonActiveOrgSuccess'],
])('shows %s what they can do', (_, connection, viewer, first, next) => {
  expect(firstView(connection, viewer)).toBe(first);
  expect(viewAfterIntro(connection, viewer)).toBe(next);
});

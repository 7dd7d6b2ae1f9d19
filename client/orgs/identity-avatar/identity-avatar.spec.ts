/*
 * Checks how people and apps turn into avatars and how photo addresses get their version. One
 * table feeds identities to buildIdentityAvatar, covering names, nicknames, bots and catalogue
 * apps against the org's own. The other sends photos through both functions, from the user record
 * to the finished address.
 */
import { Brand_Giphy } from '@client/ui-kit/icons/generated/Brand_Giphy';

import { avatarPhotoUrl, buildIdentityAvatar } from './identity-avatar';

const ann = { userType: 'Internal', fullName: 'Ann Keller', avatarColor: 3 } as const;
const bot = { name: 'Build bot', photoUrl: '/bot.png', avatarColor: 5 };

describe('identity avatars', () => {
  it.each([
    ['a person', { user: ann }, { name: 'Ann Keller', color: 3, isApp: false, kind: 'Initials' }],
    [
      'a person with a nickname and a photo',
      { user: { ...ann, displayName: 'Annie', photoUrl: '/ann.png', photoVersion: 2 } },
      { name: 'Annie', kind: 'Photo', src: '/ann.png', srcVersion: 2 },
    ],
    ['the bot of an app', { user: { ...ann, userType: 'IntegrationBot' } as const }, { squircle: true }],
    ['an app of the catalogue', { integration: { name: 'Giphy' } }, { kind: 'Icon', icon: Brand_Giphy }],
    [
      'an app of the org’s own with the same name',
      { integration: { name: 'Giphy', catalogEntryId: null, botUser: bot } },
      { name: 'Build bot', color: 5, kind: 'Photo', src: '/bot.png', srcVersion: 0 },
    ],
  ])('show %s', (_, identity, expected) => {
    // toMatchObject compares just the fields a row names, so the bot row checks squircle and
    // nothing else.
    expect(buildIdentityAvatar(identity)).toMatchObject(expected);
  });

  it.each([
    ['/a.png', 4, '/a.png?version=4'],
    ['/a.png?v=1', 4, '/a.png?v=1'],
    ['/a.png', undefined, '/a.png'],
  ])('version the photo %s %s', (photoUrl, photoVersion, expected) => {
    // The avatar is built first, so these rows also fail if photoVersion no longer reaches
    // srcVersion.
    expect(avatarPhotoUrl(buildIdentityAvatar({ user: { ...ann, photoUrl, photoVersion } }))).toBe(expected);
  });
});

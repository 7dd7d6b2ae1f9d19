import { describe, expect, it } from 'vitest';

import { OrgUser } from '@client/orgs/users/org-user';

import { fakeParticipant } from '../testing/fake-call';
import { participantRows, searchRows } from './participant-rows';

const user = (id: string, displayName: string) =>
  ({ id, displayName, email: `${id}@northwind.example`, userType: 'User' }) as unknown as OrgUser;

const rows = participantRows(
  [user('mara-okafor', 'mara (they)'), user('gone', 'Lars Winther')],
  [
    fakeParticipant('Mara Okafor', { publishedTracks: ['video'], pin: { isLocalPin: true, pinnedAt: 1 } }),
    fakeParticipant('Mara Okafor', { sessionId: 'second' }),
    fakeParticipant('', { userId: 'v1', custom: { isVisitor: true } }),
    fakeParticipant('Ann Keller', { isLocalParticipant: true }),
  ],
);

describe('participantRows', () => {
  it('has one row for each person by name, also for people whom the org does not know', () => {
    expect(rows.map(({ displayName }) => displayName)).toEqual([
      'Ann Keller',
      'Lars Winther',
      'mara (they)',
      'Unknown',
    ]);
  });

  it('takes the state from the first session of a person', () => {
    expect(rows.find(({ id }) => id === 'mara-okafor')).toMatchObject({
      isMuted: true,
      isPinned: true,
      callSessionId: 'mara-okafor-session',
      isVisitor: false,
    });
    expect(rows.find(({ id }) => id === 'gone')).toMatchObject({ isMuted: true, callSessionId: '' });
    expect(rows.find(({ id }) => id === 'v1')).toMatchObject({ isMuted: false, isVisitor: true });
  });

  it.each([
    [' MARA ', ['mara (they)']],
    ['gone@north', ['Lars Winther']],
    ['nobody', []],
  ])('finds "%s"', (text, names) => {
    expect(searchRows(rows, text).map(({ displayName }) => displayName)).toEqual(names);
  });
});

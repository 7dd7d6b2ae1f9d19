/*
 * Checks that only people and groups who are new to a place are added, and that the limit on
 * groups is measured with the new ones alone.
 */
import { ChatUserGroupGrant } from '@common/protocol/chat-records';
import { User } from '@common/protocol/people-records';

import { hasRoomFor, missingFrom } from './missing-members';

const user = (id: string) => ({ id, userType: 'Internal', email: `${id}@example.org` }) as User;
const grants = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: `g${index}` }) as ChatUserGroupGrant);

it('takes one more group beside 24, and groups that are in already don’t count twice', () => {
  const place = { id: 'c', userGroups: grants(24) };
  const room = (...ids: string[]) =>
    hasRoomFor(
      place,
      missingFrom(
        place,
        ids.map((id) => ({ id })),
      ),
    );
  // The place holds g0 to g23. One new group makes 25, which still fits; g3 is filtered out, so it
  // stays at 25; two new ones make 26.
  expect([room('new'), room('new', 'g3'), room('new', 'newer')]).toEqual([true, true, false]);
});

it('leaves out whoever came in with the first try, and brings back who had left', () => {
  const place = {
    id: 'c',
    memberships: [
      { user: user('ann'), role: 'Contributor' as const, internalChatId: 'c' },
      { user: user('ben'), role: 'Contributor' as const, internalChatId: 'c', endedDateTime: '2026' },
    ],
  };
  // Ben's membership is still in the list, but its end date makes him count as gone.
  const missing = missingFrom(place, ['ann', 'ben', 'lars'].map(user));
  expect(missing.map(({ id }) => id)).toEqual(['ben', 'lars']);
});

import { OrgUser } from '@client/orgs/users/org-user';
import { ChatUserGroupGrant } from '@common/protocol/chat-records';
import { UserGroup } from '@common/protocol/people-records';

import { groupItem, hasRoomFor, missingFrom, personItem } from './addable-items';

const user = (id: string) => ({ id, userType: 'Internal', email: `${id}@example.org` }) as OrgUser;
const group = (id: string) => ({ id, name: id, groupType: 'Static' }) as UserGroup;
const grants = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: `g${index}` }) as ChatUserGroupGrant);

it('takes one more group beside 24, and groups that are in already don’t count twice', () => {
  const place = { id: 'c', userGroups: grants(24) };
  const room = (...ids: string[]) => {
    const { groups } = missingFrom(place, ids.map(group).map(groupItem));
    return hasRoomFor(place, groups);
  };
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
  const { users } = missingFrom(place, [user('ann'), user('ben'), user('lars')].map(personItem));
  expect(users.map(({ id }) => id)).toEqual(['ben', 'lars']);
});

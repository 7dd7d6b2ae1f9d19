import { ChatMembership, ChatUserGroupGrant } from '@common/protocol/chat-records';
import { User } from '@common/protocol/people-records';

import { isLiveMember, membershipOf, withNewMembers, withRoles } from './members';

const member = (id: string, fields: Partial<ChatMembership> = {}): ChatMembership => ({
  user: { id, userType: 'Internal' } as User,
  internalChatId: 'c',
  role: 'Contributor',
  ...fields,
});
const grant = (id: string, role: ChatUserGroupGrant['role']): ChatUserGroupGrant => ({
  id,
  name: id,
  groupType: 'Static',
  memberCount: 1,
  role,
});

it.each([
  ['Contributor', ['admins'], 'Administrator'],
  ['Owner', ['admins'], 'Owner'],
  ['Guest', ['everybody', 'admins'], 'Administrator'],
  ['Guest', [], 'Guest'],
  ['Unheard-of', ['everybody'], 'Contributor'],
])('a member made %s who came through %j shows as %s', (role, groups, shown) => {
  const viaUserGroups = groups.map((id) => ({ id, name: id }));
  const grants = [grant('everybody', 'Contributor'), grant('admins', 'Administrator')];
  const [changed] = withRoles([member('ann', { viaUserGroups })], [{ userId: 'ann', role }], grants) ?? [];
  expect(changed?.role).toBe(shown);
});

it('takes somebody back who had left, and nobody twice', () => {
  const former = [member('ann', { endedDateTime: '2026' }), member('ben')];
  expect(isLiveMember(former, 'ann')).toBe(false);
  const now = withNewMembers(former, [member('ann'), member('ben')]);
  expect(now?.map(({ user }) => user.id)).toEqual(['ann', 'ben', 'ann']);
  expect(isLiveMember(now, 'ann')).toBe(true);
  expect(membershipOf(now, 'ann')?.endedDateTime).toBeUndefined();
  expect(withNewMembers(now, [member('ann')])).toBe(now);
});

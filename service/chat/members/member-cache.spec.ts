import { expect, it } from 'vitest';

import type { InternalChat } from '@common/protocol/chat-records';

import { startForTest } from '../../testing';
import { TestPerson } from '../testing';

it('tells of members as they are now, not as somebody has tried to make them', async () => {
  const service = await startForTest();
  const [ann, lars] = await TestPerson.signInAll(service, 'ann', 'lars');
  const { db } = service.context;
  const inRandom = async () => {
    const chats = await ann.get<InternalChat[]>('user/internalchats?$expand=Memberships,UserGroups');
    const { memberships = [] } = chats.find(({ name }) => name === 'random') ?? {};
    const member = memberships.find(({ user }) => user.id === lars.userId);
    return member && [member.user.firstName, member.role];
  };
  expect(await inRandom()).toEqual(['Lars', 'Contributor']);

  await lars.caller.send('PATCH', 'adminapi/v1/orgs/[org]/users/[user]', { firstName: 'Lasse' });
  expect(await inRandom()).toEqual(['Lasse', 'Contributor']);

  const change = (role: string) =>
    db.run('UPDATE memberships SET role = ? WHERE user_id = ?', role, lars.userId);
  await expect(async () =>
    db.transaction(() => {
      change('Owner');
      throw new Error('refused');
    }),
  ).rejects.toThrow('refused');
  expect(await inRandom()).toEqual(['Lasse', 'Contributor']);
  change('Moderator');
  expect(await inRandom()).toEqual(['Lasse', 'Moderator']);
  await service.close();
});

import { TestBed } from '@angular/core/testing';

import { Feedback } from '@client/core/feedback/feedback';
import { FeedbackRecorder } from '@client/core/feedback/testing/feedback-recorder';
import { Space } from '@common/protocol/chat-records';

import { ChatPage, member, person } from '../../testing/chat-page';

/** Adds Ben to a channel while the service gives him back the role that he had there. */
async function addBen(order: 'event first' | 'answer first') {
  const page = new ChatPage();
  const memberships = [member('me', { role: 'Owner' })];
  await page.load({ chats: [{ id: 'c', spaceId: 's', type: 'Private', name: 'c', memberships }] });
  const ben = person('ben');
  const hear = () =>
    page.hear({
      type: 'InternalChatMembersAdded',
      internalChatId: 'c',
      chatType: 'Private',
      users: [{ ...ben, role: 'Moderator' }],
    });
  const adding = page.store.addMembers('c', [ben]);
  if (order === 'event first') {
    hear();
  }
  page.answer('/memberships', {});
  await adding;
  if (order === 'answer first') {
    hear();
  }
  return page.store.channelMap().get('c')?.memberships;
}

it.each(['event first', 'answer first'] as const)(
  'somebody who is added has the role that the service tells, %s',
  async (order) => {
    const memberships = await addBen(order);
    expect(memberships?.map(({ user, role }) => [user.id, role])).toEqual([
      ['me', 'Owner'],
      ['ben', 'Moderator'],
    ]);
  },
);

it.each(['channel', 'space'] as const)(
  'whoever joins a %s that they have looked at reads who has joined with them',
  async (kind) => {
    const page = new ChatPage();
    const channel = {
      id: 'c',
      spaceId: 's',
      type: 'Public',
      name: 'c',
      memberships: [member('ann')],
    } as const;
    const space = { id: 's', name: 's', memberships: channel.memberships } as unknown as Space;
    await page.load({ spaces: [space], chats: [channel] });
    const users = [{ ...person('me'), role: 'Contributor' } as const];
    const memberships = ['ann', 'me', 'ben'].map((id) => member(id));
    if (kind === 'channel') {
      page.hear({ type: 'InternalChatMembersAdded', internalChatId: 'c', chatType: 'Public', users });
      page.answer('/user/internalchats/c', { ...channel, memberships });
    } else {
      page.hear({ type: 'SpaceMembersAdded', spaceId: 's', users });
      page.answer('/spaces/s', { ...space, memberships });
    }
    const { channelMap, spaceMap } = page.store;
    const shown = () => (kind === 'channel' ? channelMap().get('c') : spaceMap().get('s'))?.memberships;
    await expect.poll(() => shown()?.map(({ user }) => user.id)).toEqual(['ann', 'me', 'ben']);
  },
);

it.each([
  ['channel', 'c', '/spaces/s/channels/c', 'Members', 'Plans'],
  ['space', 's', '/spaces/s', 'Space members', 'Studio'],
] as const)('changes who belongs to a %s, and to nothing else', async (kind, id, path, members, name) => {
  const page = new ChatPage();
  const memberships = [member('me', { role: 'Owner' }), member('ann')];
  await page.load({
    spaces: [{ id: 's', name: 'Studio', memberships } as unknown as Space],
    chats: [{ id: 'c', spaceId: 's', type: 'Private', name: 'Plans', memberships }],
  });
  const { store } = page;
  const [add, addGroups, setGroupRole, remove] =
    kind === 'channel'
      ? [store.addMembers, store.assignChannelUserGroups, store.setChannelUserGroupRole, store.removeUser]
      : [
          store.addSpaceMembers,
          store.assignSpaceUserGroups,
          store.setSpaceUserGroupRole,
          store.removeSpaceMember,
        ];
  const designers = { id: 'd', name: 'Designers', groupType: 'Static', userCount: 4 } as const;
  for (const [end, run] of [
    ['/memberships', () => add(id, [person('ben')])],
    ['/userGroups', () => addGroups(id, [designers])],
    ['/userGroups/d/role', () => setGroupRole(id, 'd', 'Owner')],
    ['/memberships/ann', () => remove(id, person('ann', { fullName: 'Ann Ode' }))],
  ] as const) {
    const running = run();
    page.answer(path + end, {});
    await running;
  }

  const [channel, space] = [store.channelMap().get('c'), store.spaceMap().get('s')];
  const [changed, other] = kind === 'channel' ? [channel, space] : [space, channel];
  expect(changed?.memberships?.map(({ user }) => user.id)).toEqual(['me', 'ben']);
  expect(changed?.userGroups).toEqual([expect.objectContaining({ id: 'd', memberCount: 4, role: 'Owner' })]);
  expect(other).toMatchObject({ memberships });
  expect((TestBed.inject(Feedback) as FeedbackRecorder).successes).toEqual([
    `${members} added successfully.`,
    'Group added successfully.',
    "Successfully updated the group's role.",
    `Successfully removed Ann Ode from ${name}.`,
  ]);
});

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

import { newCollection } from '@client/core/facade/collection-state';
import { ChatMembership } from '@common/protocol/chat-records';

import { withReloadedList } from './list-reload';

interface Chat {
  readonly id: string;
  readonly name?: string;
  readonly purpose?: string;
  readonly parentChannelId?: string;
  readonly memberships?: readonly ChatMembership[];
}

const mine = [{ user: { id: 'me' } } as ChatMembership];

it('keeps what no list could have named, and drops what the new one leaves out', () => {
  const chats: Chat[] = [
    { id: 'listed-before' },
    { id: 'joined-elsewhere', memberships: mine },
    { id: 'only-looked-at' },
    { id: 'thread', parentChannelId: 'listed-again', memberships: mine },
    { id: 'listed-again' },
    { id: 'archived-meanwhile', memberships: mine },
  ];
  const before = newCollection<Chat>({ entities: chats });
  const held = newCollection<Chat>({
    entities: [...chats.slice(0, 5), { id: 'arrived-meanwhile', memberships: mine }],
  });
  const list = [{ id: 'listed-again' }, { id: 'archived-meanwhile' }, { id: 'new' }];
  const reloaded = withReloadedList(held, list, {
    before,
    listedIds: new Set(['listed-before']),
    userId: 'me',
  });
  expect(reloaded.entities.map(({ id }) => id)).toEqual([
    'only-looked-at',
    'thread',
    'arrived-meanwhile',
    'listed-again',
    'new',
  ]);
});

it('keeps what has changed while the list was on its way', () => {
  const before = newCollection<Chat>({ entities: [{ id: 'c', name: 'old', purpose: 'old' }] });
  const held = newCollection<Chat>({ entities: [{ id: 'c', name: 'renamed', purpose: 'old' }] });
  const list = [{ id: 'c', name: 'old', purpose: 'missed before' }];
  const reload = { before, listedIds: new Set<string>(), userId: 'me' };
  expect(withReloadedList(held, list, reload).entities).toEqual([
    { id: 'c', name: 'renamed', purpose: 'missed before' },
  ]);
});

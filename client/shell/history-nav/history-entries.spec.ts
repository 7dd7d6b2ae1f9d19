import { InternalChat } from '@common/protocol/chat-records';

import { historyEntries, nearestShown } from './history-entries';

const chats = new Map(
  [
    { id: 'a', name: 'Design' },
    { id: 't', name: 'Icons' },
  ].map((chat) => [chat.id, chat as InternalChat]),
);
const entriesOf = (...routes: string[]) =>
  historyEntries(
    {
      entries: routes.map((route) => ({ url: `http://localhost/#/${route}`, title: 'Halvio' })),
      activeIndex: 0,
    },
    chats,
  );

describe('the desktop history', () => {
  it.each([
    ['a', 'channel', 'Design'],
    ['a?jumpToMessageId=1', 'channel', 'Design'],
    ['a/members', 'channel', 'Design | Members'],
    ['a/threads/t', 'thread', 'Design | Icons'],
    ['a/threads/unknown', 'thread', 'Design | Threads'],
    ['a/create-thread', 'thread', 'Design | Create Thread'],
    ['search?q=a', 'search', 'Halvio'],
    ['', 'auth', 'Halvio'],
    ['unknown', 'auth', 'Halvio'],
  ])('names "%s"', (route, mode, title) =>
    expect(entriesOf(route)).toMatchObject([{ mode, title, shouldHide: mode === 'auth' }]),
  );

  it('goes past hidden entries to the nearest one that shows', () => {
    const entries = entriesOf('', 'a', 'unknown', 'search', 'login');
    expect(nearestShown(entries, 3, 'back')).toBe(1);
    expect(nearestShown(entries, 1, 'back')).toBeUndefined();
    expect(nearestShown(entries, 1, 'forward')).toBe(3);
    expect(nearestShown(entries, 3, 'forward')).toBeUndefined();
  });

  it('shows the last five only', () => {
    const entries = entriesOf('a', 'search', 'a', 'search', 'a', 'search', 'a');
    expect(entries.filter(({ shouldHide }) => !shouldHide)).toHaveLength(5);
    expect(nearestShown(entries, 2, 'back')).toBeUndefined();
  });
});

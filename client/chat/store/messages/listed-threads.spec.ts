import { newCollection } from '@client/core/facade/collection-state';
import { ChatMessage, ChatThreadSummary } from '@common/protocol/chat-records';

import { ChatPage, member } from '../../testing/chat-page';
import { withPin } from './pin-list';
import { withRead } from './thread-summaries';

const reply = (second: number, fields: Partial<ChatMessage> = {}): ChatMessage => ({
  id: `${second}`,
  chatId: 't',
  userId: 'ben',
  body: [{ type: 'TextMessageBlock', text: `reply ${second}` }],
  createdDateTime: `2026-01-01T10:00:0${second}.000Z`,
  ...fields,
});
const summary = (id: string, fields: Partial<ChatThreadSummary> = {}): ChatThreadSummary => ({
  id,
  name: id,
  createdDateTime: '2026',
  participants: ['ben'],
  ...fields,
});

/** After a reload, all that the client knows of a thread comes from its channel's list of threads. */
describe('a thread that is only listed', () => {
  let page: ChatPage;
  const channel = () => page.store.channelSignalState('c')();
  const card = () => channel().threadSummaries.entityMap.get('t');
  const posted = (message: ChatMessage) =>
    page.hear({ type: 'MessagePostedV2', orgId: 'org', chatType: 'Thread', message });

  beforeEach(async () => {
    page = new ChatPage();
    await page.load({ chats: [{ id: 'c', type: 'Private', memberships: [member('me')] }] });
    const loading = [
      page.store.loadMessagesForChannel({ channelId: 'c', request: { items: 50 } }),
      page.store.loadThreadsForChannel('c'),
      page.store.loadPinnedMessagesForChannel('c'),
    ];
    page.answer('/messages', [reply(0, { chatId: 'c', childThreadId: 't' })]);
    page.answer('/threadsummaries', [summary('t', { lastMessage: reply(1) })]);
    page.answer('/pinnedmessages', []);
    await Promise.all(loading);
  });

  it('shows new, edited and deleted replies on its card', async () => {
    posted(reply(2, { userId: 'cy' }));
    expect(card()).toMatchObject({ lastMessage: { id: '2' }, participants: ['ben', 'cy'] });
    const body = [{ type: 'TextMessageBlock', text: 'better' }] as const;
    posted(reply(2, { body, editedDateTime: '2026-02' }));
    expect(card()?.lastMessage?.body).toEqual(body);
    page.hear({ type: 'TeamChatMessageDeleted', chatId: 't', messageId: '2' });
    expect(card()?.lastMessage).toBeUndefined();
    page.answer('/threadsummaries', [summary('t', { lastMessage: reply(1) })]);
    await vi.waitFor(() => expect(card()?.lastMessage?.id).toBe('1'));
  });

  it('brings its name, its pins and its end to the channel', async () => {
    const settings = { chatType: 'Thread', name: 'Renamed', channelColor: 0 } as const;
    page.hear({ type: 'InternalChatUpdated', internalChatId: 't', ...settings });
    expect(card()?.name).toBe('Renamed');
    const pin = { chatId: 't', messageId: '1', pinnedByUserId: 'ben', pinnedDateTime: '2026' };
    page.hear({ type: 'MessagePinned', ...pin });
    page.answer('/messages/1', reply(1));
    await vi.waitFor(() => expect(channel().pinnedMessages.entities).toHaveLength(1));
    page.hear({ type: 'InternalChatArchived', internalChatId: 't' });
    expect([card(), channel().pinnedMessages.entities]).toEqual([undefined, []]);
    expect(channel().messages.entities[0]?.childThreadId).toBeUndefined();
  });

  it('gives a record that missed it the new name', async () => {
    const opening = page.store.loadChannel('t');
    page.answer('/user/internalchats/t', { id: 't', type: 'Thread', name: 't', parentChannelId: 'c' });
    await opening;
    const loading = page.store.loadThreadsForChannel('c');
    page.answer('/threadsummaries', [summary('t', { name: 'Renamed meanwhile' })]);
    await loading;
    expect(page.store.channelMap().get('t')?.name).toBe('Renamed meanwhile');
  });
});

it('lets no list of threads undo what happened while it was on its way', () => {
  const before = newCollection({
    entities: [summary('kept', { lastMessage: reply(1) }), summary('archived')],
  });
  const held = newCollection({
    entities: [summary('kept', { name: 'new', lastMessage: undefined }), summary('started')],
  });
  const list = [summary('kept', { lastMessage: reply(1) }), summary('archived'), summary('other')];
  const read = withRead(held, list, before).entities;
  expect(read.map(({ id }) => id)).toEqual(['started', 'kept', 'other']);
  expect(read[1]).toMatchObject({ name: 'new', lastMessage: undefined });
});

it('lists a pin by its time, however late its message comes', () => {
  const pinned = (second: number) => reply(second, { pinnedDateTime: `2026-0${second}` });
  const pins = newCollection({ entities: [pinned(5), pinned(3), pinned(1)] });
  const ids = (message: ChatMessage) => withPin(pins, message).entities.map(({ id }) => Number(id));
  expect([ids(pinned(4)), ids(pinned(6)), ids({ ...pinned(3), pinnedDateTime: '2026-09' })]).toEqual([
    [5, 4, 3, 1],
    [6, 5, 3, 1],
    [3, 5, 1],
  ]);
});

it('misses no pin when others are removed before the next page', async () => {
  const page = new ChatPage();
  await page.load({ chats: [{ id: 'c', type: 'Private', memberships: [member('me')] }] });
  const first = page.store.loadPinnedMessagesForChannel('c');
  page.answer(
    '/pinnedmessages',
    Array.from({ length: 50 }, (_, index) => reply(index, { chatId: 'c' })),
  );
  await first;
  page.hear({ type: 'MessageUnpinned', chatId: 'c', messageId: '7' });
  void page.store.loadPinnedMessagesForChannel('c', 2);
  const [next] = page.http.match(({ url }) => url.endsWith('/pinnedmessages'));
  expect(next?.request.params.get('$skip')).toBe('49');
});

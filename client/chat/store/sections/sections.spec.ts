import { ChatSection } from '@common/protocol/chat-records';
import { ChatSocketMessage } from '@common/protocol/chat-socket-events';

import { ChatPage, member } from '../../testing/chat-page';

const section = (id: string, fields: Partial<ChatSection> = {}): Partial<ChatSection> => ({
  id,
  type: 'Channel',
  spaceId: 's',
  name: id,
  chatIds: [],
  displayOrder: 0,
  isDefault: false,
  ...fields,
});

describe('quick changes of sections on a slow line', () => {
  let page: ChatPage;
  const listed = () => page.store.sections().map(({ chatIds }) => chatIds.join(''));
  const requests = () => page.http.match(({ url }) => url.includes('/sections/'));
  const tell = (sectionId: string, chatIds: readonly string[]) =>
    page.hear({ type: 'ChatSectionUpdated', sectionId, chatIds, name: sectionId, isCollapsed: false });
  const pause = () => new Promise((resolve) => setTimeout(resolve));

  beforeEach(async () => {
    page = new ChatPage();
    await page.load({
      sections: [
        section('rest', { isDefault: true }),
        section('first'),
        section('second', { chatIds: ['c'] }),
      ],
      chats: ['a', 'b', 'c'].map((id) => ({
        id,
        type: 'Private',
        spaceId: 's',
        memberships: [member('me')],
      })),
    });
  });

  it('keep every move, whatever older lists the events bring', async () => {
    const moves = [
      page.store.moveChannelBetweenSections('a', 'rest', 'first'),
      page.store.moveChannelBetweenSections('b', 'rest', 'first'),
      page.store.moveChannelBetweenSections('c', 'second', 'rest'),
    ];
    const sent: unknown[] = [];
    for (const events of [() => tell('first', ['a']), () => undefined, () => undefined]) {
      await pause();
      const [request, ...others] = requests();
      sent.push(request?.request.body, ...others);
      events();
      expect(listed()).toEqual(['', 'ab', '']);
      request?.flush({});
    }
    await Promise.all(moves);
    expect(sent).toEqual([{ chatIds: ['a'] }, { chatIds: ['a', 'b'] }, { chatIds: [] }]);
    // The events may come after the answers to all three requests.
    tell('first', ['a']);
    expect(listed()).toEqual(['', 'ab', '']);
    tell('first', ['a', 'b']);
    tell('second', []);
    // From here on the events come from another device.
    tell('first', []);
    tell('second', ['a']);
    expect(listed()).toEqual(['', '', 'a']);
  });

  it('keep the name that a new section has got while it was being read', async () => {
    const creating = page.store.createSection('third', 'Channel', 's');
    const [request] = page.http.match(({ url }) => url.endsWith('/sections'));
    request?.flush(null, { status: 204, statusText: 'Done', headers: { Location: '/third' } });
    await pause();
    const created = { ...section('third'), sectionId: 'third', sectionType: 'Channel' };
    page.hear({ ...created, type: 'ChatSectionCreated' } as unknown as ChatSocketMessage);
    page.hear({
      type: 'ChatSectionUpdated',
      sectionId: 'third',
      chatIds: [],
      name: 'new',
      isCollapsed: false,
    });
    requests()[0]?.flush(section('third'));
    await pause();
    expect(page.store.sectionMap().get('third')?.name).toBe('new');
    requests()[0]?.flush(section('third', { name: 'new' }));
    await creating;
  });

  it('take back only the one that fails', async () => {
    const moves = [
      page.store.moveChannelBetweenSections('a', 'rest', 'first'),
      page.store.moveChannelBetweenSections('b', 'rest', 'first'),
    ];
    await pause();
    requests()[0]?.flush(null, { status: 500, statusText: 'Error' });
    await pause();
    const [second] = requests();
    expect(second?.request.body).toEqual({ chatIds: ['b'] });
    second?.flush({});
    await Promise.all(moves);
    expect(listed()).toEqual(['', 'b', 'c']);
  });

  it('open and close a section at once, and send both', async () => {
    const isCollapsed = () => page.store.sectionMap().get('first')?.isCollapsed;
    const clicks = [true, false].map((state) => {
      const click = page.store.updateSectionCollapsed('first', state);
      expect(isCollapsed()).toBe(state);
      return click;
    });
    const sent: unknown[] = [];
    for (const click of clicks) {
      await pause();
      const [request] = requests();
      sent.push(request?.request.body);
      request?.flush({});
      await click;
    }
    expect(sent).toEqual([{ isCollapsed: true }, { isCollapsed: false }]);
    expect(isCollapsed()).toBe(false);
  });

  it('keep the order of the latest drag', async () => {
    const drags = [
      page.store.reorderSections('Channel', ['second', 'first', 'rest'], 's'),
      page.store.reorderSections('Channel', ['first', 'second', 'rest'], 's'),
    ];
    const order = () => page.store.sections().map(({ displayOrder }) => displayOrder);
    page.hear({ type: 'ChatSectionReordered', sectionIds: ['second', 'first', 'rest'] });
    expect(order()).toEqual([2, 0, 1]);
    for (const drag of drags) {
      await pause();
      requests()[0]?.flush(null);
      await drag;
    }
    expect(order()).toEqual([2, 0, 1]);
  });
});

it('sends names without the blanks at their ends, whatever they name', async () => {
  const page = new ChatPage();
  await page.load({ chats: [{ id: 'c', type: 'Private', spaceId: 's', name: 'c' }], spaces: [{ id: 's' }] });
  const { store, http } = page;
  const name = '  Front Office ';
  const chat = { name, spaceId: 's', memberUserIds: [], channelColor: 0 };
  void store.createSection(name, 'Channel', 's');
  void store.renameSection('x', name);
  void store.createChannel({ ...chat, type: 'Public' });
  void store.updateChannelDetails({ id: 'c', name });
  void store.createSpace({ name });
  void store.updateSpace({ id: 's', name });
  const sent = http.match(({ method }) => method !== 'GET').map(({ request }) => request.body.name);
  expect(sent).toEqual(Array.from({ length: 6 }, () => 'Front Office'));
});

it('finds what was made when only the answer got lost', async () => {
  const page = new ChatPage();
  const old = { id: 'old', name: 'new' };
  await page.load({ chats: [{ ...old, type: 'Public', spaceId: 's' }], spaces: [old], sections: [old] });
  const { store, http } = page;
  const owner = { user: { id: 'me' }, role: 'Owner' };
  const chat = { name: 'new', spaceId: 's', type: 'Public', memberUserIds: [], channelColor: 0 } as const;
  for (const [create, path, made] of [
    [() => store.createSection('new', 'Channel', 's'), '/sections', section('made', { name: 'new' })],
    [() => store.createSpace({ name: 'new' }), '/spaces', { id: 'made', name: 'new', memberships: [owner] }],
    [() => store.createChannel(chat), '/internalchats', { ...chat, id: 'made', createdByUserId: 'me' }],
  ] as const) {
    const creating = create();
    http.match(({ method }) => method === 'POST')[0]?.flush(null, { status: 504, statusText: 'Lost' });
    const read = (end: string) => vi.waitUntil(() => http.match(({ url }) => url.endsWith(end))[0]);
    (await read(path)).flush([{ ...made, id: 'old' }, made]);
    (await read('/made')).flush(made);
    expect(await creating).toBe('made');
  }
});

it('looks for it before the next try when an outage has hidden whether it was made', async () => {
  const page = new ChatPage();
  await page.load({ chats: [], spaces: [{ id: 'old', name: 'new' }] });
  const { store, http } = page;
  const spaces = (method: string) =>
    http.match((request) => request.method === method && request.url.endsWith('/spaces'));
  const failing = expect(store.createSpace({ name: 'new' })).rejects.toBeDefined();
  spaces('POST')[0]?.flush(null, { status: 504, statusText: 'Lost' });
  (await vi.waitUntil(() => spaces('GET')[0])).error(new ProgressEvent('error'));
  await failing;

  const again = store.createSpace({ name: 'new' });
  const made = { id: 'made', name: 'new', memberships: [{ user: { id: 'me' }, role: 'Owner' }] };
  (await vi.waitUntil(() => spaces('GET')[0])).flush([{ ...made, id: 'old' }, made]);
  (await vi.waitUntil(() => http.match(({ url }) => url.endsWith('/made'))[0])).flush(made);
  expect(await again).toBe('made');
  expect(spaces('POST')).toEqual([]);
});

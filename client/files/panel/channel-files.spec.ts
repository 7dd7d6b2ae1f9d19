import { TestBed } from '@angular/core/testing';

import { ChatPage, member } from '@client/chat/testing/chat-page';
import { ServiceBus } from '@client/core/bus/service-bus';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { ChannelFileItem } from '@common/protocol/channel-file-records';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatMessage } from '@common/protocol/chat-records';

import { ChannelFilesFacade } from './channel-files.facade';
import { RowSurroundings, groupFiles, infoRows } from './channel-file-row';
import { itemKeyOf } from './file-items';

const CHANNEL = { id: 'c', spaceId: 's', type: ChatTypes.Public };

const item = (id: string, fields: Partial<ChannelFileItem> = {}): ChannelFileItem => ({
  chatFile: { id, fileName: `${id}.png`, uploadStatus: 'Completed' },
  messageId: `message-of-${id}`,
  sentByUserId: 'me',
  sentDateTime: '2026-03-12T10:00:00.000Z',
  isMessagePinned: false,
  ...fields,
});

const posted = (fields: Partial<ChatMessage>): ChatMessage => ({
  id: 'new',
  chatId: 'c',
  userId: 'ben',
  body: [],
  createdDateTime: '2026-03-12T11:00:00.000Z',
  ...fields,
});

describe('the files of a conversation', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  async function start() {
    const page = new ChatPage();
    const thread = { id: 't', type: ChatTypes.Thread, parentChannelId: 'c', parentMessageId: 'm' };
    await page.load({ chats: [{ ...CHANNEL, memberships: [member('me')] }, thread] });
    const files = TestBed.inject(ChannelFilesFacade);
    TestBed.inject(ServiceBus).publish('FlagsLoaded', { 'enable-file-library': true });
    const requests = () => page.http.match(({ url }) => url.endsWith('/channels/c/files'));
    const respond = async (items: readonly ChannelFileItem[], nextCursor?: string) => {
      const [request, ...others] = requests();
      expect(others).toEqual([]);
      request?.flush({ items, hasMore: Boolean(nextCursor), nextCursor });
      await vi.advanceTimersByTimeAsync(0);
      return request?.request.params;
    };
    const type = async (text: string, pause = 0) => {
      files.setFilterText('c', text);
      await vi.advanceTimersByTimeAsync(pause);
    };
    const shown = () => files.channels().get('c')?.items.map(itemKeyOf);
    return { page, files, requests, respond, type, shown };
  }

  it('asks for what was typed last, and for nothing when its answer is there', async () => {
    const { files, respond, requests, type } = await start();
    files.open(CHANNEL);
    await respond([item('a')]);
    await type('r', 100);
    await type('re', 100);
    await type(' re ', 250);
    expect((await respond([]))?.get('q')).toBe('re');
    await type('re', 250);
    expect(requests()).toEqual([]);
    expect(files.channels().get('c')).toMatchObject({ filterText: 're', query: 're' });

    // The former text comes back while the answer for another one is on its way.
    await type('x', 250);
    await type('re', 250);
    const [forX, forRe] = requests();
    forX?.flush({ items: [item('x')], hasMore: false });
    forRe?.flush({ items: [item('re')], hasMore: false });
    await vi.advanceTimersByTimeAsync(0);
    expect(files.channels().get('c')?.items.map(itemKeyOf)).toEqual(['re']);
  });

  it('forgets a filter with its panel, and the answer that comes too late', async () => {
    const { files, requests, type } = await start();
    files.open(CHANNEL);
    await type('re', 250);
    files.close('c');
    requests().forEach((request) => request.flush({ items: [item('a')], hasMore: false }));
    await vi.advanceTimersByTimeAsync(0);
    expect(files.channels().size).toBe(0);
    files.open(CHANNEL);
    expect(requests()[0]?.request.params.has('q')).toBe(false);
  });

  it('adds the pages in their order, and each file once', async () => {
    const { files, respond, requests, shown } = await start();
    files.open(CHANNEL);
    await respond([item('a'), item('b')], 'after b');
    void files.loadNextPage('c');
    void files.loadNextPage('c');
    expect((await respond([item('b'), item('c')]))?.get('cursor')).toBe('after b');
    expect(shown()).toEqual(['a', 'b', 'c']);
    void files.loadNextPage('c');
    expect(requests()).toEqual([]);
  });

  it('tries again at the first page when the list could not be renewed after an outage', async () => {
    const { files, respond, requests, shown } = await start();
    files.open(CHANNEL);
    await respond([item('a')], 'after a');
    files.initData();
    requests()[0]?.flush(null, { status: 400, statusText: 'Bad Request' });
    await vi.advanceTimersByTimeAsync(0);
    expect(shown()).toEqual(['a']);
    void files.loadNextPage('c');
    expect((await respond([item('b'), item('a')]))?.has('cursor')).toBe(false);
    expect(shown()).toEqual(['b', 'a']);
  });

  it('follows what happens in the conversation and its threads, also while the list is loading', async () => {
    const { page, files, respond, shown } = await start();
    files.open(CHANNEL);
    const message = posted({
      chatId: 't',
      attachments: [
        { chatFileId: 'second', fileName: '2.png', displayOrder: 1 },
        { chatFileId: 'first', fileName: '1.png', displayOrder: 0 },
        { chatFileId: 'failed', fileName: '3.png', displayOrder: 2, uploadStatus: 'InError' },
      ],
    });
    page.hear({ type: 'MessagePostedV2', orgId: 'org', chatType: 'Thread', message });
    // This answer is older than the message, so the list is loaded once more.
    await respond([item('a')]);
    await respond([item('first'), item('second'), item('a')]);
    expect(shown()).toEqual(['first', 'second', 'a']);

    const later = posted({ id: 'later', attachments: [{ chatFileId: 'z', fileName: 'z.png' }] });
    page.hear({ type: 'MessagePostedV2', orgId: 'org', chatType: 'Public', message: later });
    page.hear({
      type: 'MessagePostedV2',
      orgId: 'org',
      chatType: 'Public',
      message: {
        ...later,
        id: 'old',
        editedDateTime: 'now',
        attachments: [{ chatFileId: 'y', fileName: 'y' }],
      },
    });
    page.hear({ type: 'TeamChatMessageDeleted', chatId: 'c', messageId: 'message-of-a' });
    page.hear({ type: 'FileUploadError', chatId: 't', chatFileId: 'second' });
    expect(shown()).toEqual(['z', 'first']);
    expect(files.channels().get('c')?.items[0]).toMatchObject({ sentByUserId: 'ben', messageId: 'later' });

    const attachments = [{ chatFileId: 'tent', fileName: 'tent.png' }];
    const announced = posted({
      announcements: [{ id: 'party', body: [], status: 'Published', attachments }],
    });
    page.hear({ type: 'MessagePostedV2', orgId: 'org', chatType: 'Direct', message: announced });
    expect(shown()).toEqual(['tent', 'z', 'first']);
  });

  it('holds no list of a channel that the person was removed from', async () => {
    const { page, files, respond, shown } = await start();
    files.open(CHANNEL);
    await respond([item('a')]);
    page.hear({ type: 'InternalChatMembersRemoved', internalChatId: 'c', userIds: ['me'] });
    expect(shown()).toBeUndefined();
    files.close('c');
    files.open(CHANNEL);
    await respond([item('b')]);
    expect(shown()).toEqual(['b']);
  });

  it.each([
    [204, true, 'Deleted a.png'],
    [404, true, 'a.png was already deleted.'],
    [403, false, "You don't have permission to delete a.png."],
    [400, false, "a.png can't be deleted because this channel is archived."],
    [500, false, 'There was an error deleting a.png. Please try again.'],
  ])('removes a file that the service answers with %i: %s', async (status, isGone, text) => {
    const { page, files, respond, shown } = await start();
    const toasts = TestBed.inject(NotificationService);
    const told = vi.fn();
    vi.spyOn(toasts, 'showSuccess').mockImplementation(told);
    vi.spyOn(toasts, 'showError').mockImplementation(told);
    files.open(CHANNEL);
    await respond([item('a')]);
    const removal = files.removeFile(CHANNEL, item('a'), 'a.png');
    page.http
      .expectOne(({ url }) => url.endsWith('/messages/message-of-a/attachments/a'))
      .flush(null, { status, statusText: 'Answer' });
    expect(await removal).toBe(isGone);
    expect(told.mock.calls[0]?.[0]).toBe(text);
    expect(shown()).toEqual(isGone ? [] : ['a']);
  });
});

describe('a row of the list', () => {
  const around: RowSurroundings = {
    today: new Date(2026, 2, 20),
    currentUserId: 'me',
    canDeleteOwn: true,
    canDeleteAny: false,
    library: new Map(),
    userNames: new Map([['ben', 'Ben Okafor']]),
    threadNames: new Map([['t', { name: ' Plans ' }]]),
  };
  const rowOf = (fields: Partial<ChannelFileItem>, surroundings: Partial<RowSurroundings> = {}) =>
    groupFiles([item('a', fields)], { ...around, ...surroundings })[0]?.rows[0];

  it.each([
    [{}, 'a.png, sent by You, Mar 12'],
    [{ sentByUserId: 'ben', threadId: 't' }, 'a.png, sent by Ben Okafor, Mar 12, in thread Plans'],
    [{ sentByUserId: 'gone', threadId: 'u' }, 'a.png, sent by Unknown user, Mar 12, in a thread'],
    [
      { sentDateTime: '2025-03-12T10:00:00Z', isMessagePinned: true },
      'a.png, sent by You, Mar 12, 2025, pinned',
    ],
    [{ chatFile: null, libraryFileId: 'l' }, 'Loading file…, sent by You, Mar 12'],
    [
      {
        chatFile: null,
        libraryFileId: 'l',
        libraryFile: {
          libraryFileId: 'l',
          status: 'Available',
          fileName: 'logo.png',
          path: [{ id: 'f', name: 'Logos' }],
        },
      },
      'logo.png, sent by You, Mar 12, linked from Org Library / Logos',
    ],
  ] as const)('%j reads "%s"', (fields, label) => {
    expect(rowOf(fields)?.ariaLabel).toBe(label);
  });

  it('offers to delete own files, and admins all of them', () => {
    expect(rowOf({})?.canDelete).toBe(true);
    expect(rowOf({ sentByUserId: 'ben' })?.canDelete).toBe(false);
    expect(rowOf({ sentByUserId: 'ben' }, { canDeleteAny: true })?.canDelete).toBe(true);
    expect(rowOf({}, { canDeleteOwn: false })?.canDelete).toBe(false);
    const chatFile = { id: 'a', fileName: 'a.png', isAnnouncementFile: true };
    expect(rowOf({ chatFile }, { canDeleteAny: true })?.canDelete).toBe(false);
  });

  it.each([
    ['plan.v2.pdf', 'PDF file'],
    ['.env', 'text/plain'],
    ['README', 'text/plain'],
    ['odd.', 'text/plain'],
  ])('tells the type of %s', (fileName, type) => {
    const row = rowOf({ chatFile: { id: 'a', fileName, mimeType: 'text/plain' } });
    const facts = row && infoRows(row, { isChannel: true, label: '#general' });
    expect(facts?.[0]).toEqual({ label: 'Type', value: type });
  });
});

import { TestBed } from '@angular/core/testing';

import { Feedback } from '@client/core/feedback/feedback';
import { FeedbackRecorder } from '@client/core/feedback/testing/feedback-recorder';
import { ChatFile, ChatMessage, MessageAttachment } from '@common/protocol/chat-records';

import { ChatPage, member, person } from '../testing/chat-page';
import { ShownChat } from './shown-records';

const message = (fields: Partial<ChatMessage> = {}): ChatMessage => ({
  id: 'm',
  chatId: 'c',
  userId: 'ben',
  body: [{ type: 'TextMessageBlock', text: 'hello' }],
  createdDateTime: '2026-01-01T10:00:00.000Z',
  ...fields,
});
const posted = (fields?: Partial<ChatMessage>, orgId = 'org') =>
  ({ type: 'MessagePostedV2', orgId, chatType: 'Private', message: message(fields) }) as const;

describe('HalvioFacade', () => {
  let page: ChatPage;
  let raised: string[];
  const chat = (id = 'c') => page.store.channelMap().get(id) as ShownChat;
  const channelState = () => page.store.channelSignalState('c')();

  beforeEach(async () => {
    page = new ChatPage();
    raised = [];
    page.store.events.subscribe(({ type, payload }) =>
      raised.push(`${type} ${Object.values(payload ?? {})[0]}`),
    );
    await page.load({
      chats: [
        {
          id: 'c',
          type: 'Private',
          name: 'plans',
          purpose: 'old',
          memberships: [member('me'), member('ben')],
        },
        { id: 'd', type: 'Direct', name: 'direct', memberships: [member('me'), member('ben')] },
      ],
    });
    const loading = page.store.loadMessagesForChannel({ channelId: 'c', request: { items: 50 } });
    page.answer('/messages', []);
    await loading;
  });
  afterEach(() => vi.useRealTimers());

  it('takes no messages of other orgs, and asks for chats that it learns of by a message', () => {
    page.hear(posted({}, 'other'));
    expect([page.loadUsersByIds.mock.calls, channelState().messages.entities, raised]).toEqual([[], [], []]);
    page.hear(posted({ chatId: 'new' }));
    expect([page.loadUsersByIds.mock.calls, raised]).toEqual([[[['ben']]], ['AddedToChannel new']]);
  });

  it('learns of new chats only by its own membership, and leaves when that ends', () => {
    const added = { type: 'InternalChatMembersAdded', chatType: 'Private' } as const;
    const [me, cy] = ['me', 'cy'].map((id) => ({ ...person(id), role: 'Contributor' }) as const);
    page.hear({ ...added, internalChatId: 'x', users: [cy as never] });
    page.hear({ ...added, internalChatId: 'y', users: [me as never] });
    page.hear({ ...added, internalChatId: 'c', users: [cy as never] });
    expect(chat().memberships).toHaveLength(3);
    page.hear({ type: 'InternalChatMembersRemoved', internalChatId: 'c', userIds: ['cy'] });
    page.hear({ type: 'InternalChatMembersRemoved', internalChatId: 'c', userIds: ['me'] });
    page.hear({ type: 'InternalChatMembersRemoved', internalChatId: 'c', userIds: ['me'] });
    expect(raised).toEqual(['AddedToChannel y', 'RemovedFromChannel c']);
    expect(chat().memberships?.map(({ user }) => user.id)).toEqual(['ben']);
  });

  it('counts nothing as unread in a chat that the person has left, however late events come', async () => {
    const leaving = page.store.leaveChannel('c');
    page.answer('/c/user/membership', {});
    await leaving;
    page.hear({
      type: 'InternalChatReadInformationUpdated',
      orgId: 'org',
      internalChatId: 'c',
      lastReadDateTime: '2026',
      unreadMessageCount: 1,
    });
    page.hear({ type: 'InternalChatMembersRemoved', internalChatId: 'c', userIds: ['me'] });
    expect(page.store.hasUnreads()).toBe(false);
  });

  it('offers only channels to join that are still there', async () => {
    const browse = async (...ids: string[]) => {
      const loading = page.store.loadAllPublicChannels();
      if (chat('closing')) {
        page.hear({ type: 'InternalChatArchived', internalChatId: 'closing' });
      }
      page.answer(
        '[org]/internalchats',
        ids.map((id) => ({ id, type: 'Public' })),
      );
      await loading;
    };
    const offered = () =>
      page.store
        .channels()
        .filter(({ type }) => type === 'Public')
        .map(({ id }) => id);
    await browse('closing', 'open', 'lost');
    await browse('closing', 'open');
    expect(offered()).toEqual(['open']);
  });

  it('blanks what an update leaves out, but names direct messages after their people', () => {
    const update = { type: 'InternalChatUpdated', name: 'direct', channelColor: 3 } as const;
    page.hear({ ...update, internalChatId: 'c', chatType: 'Public' });
    page.hear({ ...update, internalChatId: 'd', chatType: 'Direct' });
    expect(chat()).toMatchObject({ name: 'direct', type: 'Public', purpose: undefined, channelColor: 3 });
    expect(chat('d').name).toBe('ben');
    page.hear({ type: 'UserDeleted', orgId: 'org', userId: 'ben' } as never);
    expect(chat('d').name).toBe('Deleted User');
  });

  it('keeps a later change of somebody else when the answer to an own one comes late', async () => {
    const saving = page.store.updateChannelDetails({ id: 'c', name: 'mine' });
    const update = { type: 'InternalChatUpdated', internalChatId: 'c', chatType: 'Public' } as const;
    page.hear({ ...update, name: 'theirs', channelColor: 3 });
    page.answer('/c', {});
    await saving;
    expect(chat()).toMatchObject({ name: 'theirs', channelColor: 3 });
  });

  it('keeps a later edit when the answer to an earlier one comes late', async () => {
    const text = (value: string) => [{ type: 'TextMessageBlock', text: value }] as const;
    page.hear(posted());
    const saving = page.store.editMessage('c', message({ body: text('first') }));
    page.hear(posted({ body: text('second'), editedDateTime: '2026-01-01T10:02:00.000Z' }));
    await vi.waitFor(() =>
      page.answer('/messages/m', message({ editedDateTime: '2026-01-01T10:01:00.000Z' })),
    );
    await saving;
    expect(channelState().messages.entities[0]?.body[0]?.text).toBe('second');
  });

  it('shows who writes until their message comes, or 3 s after their last sign of it', () => {
    vi.useFakeTimers();
    const writes = (userId: string) =>
      page.hear({ type: 'UserTypingPostedToInternalChat', internalChatId: 'c', userId });
    writes('ben');
    vi.advanceTimersByTime(2000);
    writes('ben');
    writes('cy');
    vi.advanceTimersByTime(2999);
    expect(channelState().usersTyping).toEqual(['ben', 'cy']);
    page.hear(posted({ userId: 'ben' }));
    expect(channelState().usersTyping).toEqual(['cy']);
    vi.advanceTimersByTime(1);
    expect(channelState().usersTyping).toEqual([]);
  });

  it("counts a message that comes before somebody's eyes only if it stays unread", () => {
    vi.useFakeTimers();
    const count = () => page.store.unreadsMap().get('c')?.unreadMessageCount;
    const hear = (lastReadDateTime: string, unreadMessageCount: number) =>
      page.hear({
        type: 'InternalChatReadInformationUpdated',
        orgId: 'org',
        internalChatId: 'c',
        lastReadDateTime,
        unreadMessageCount,
        unreadMentionCount: 0,
      });
    hear('2026-01', 0);
    const close = page.store.openConversation({
      chatIds: () => ['c'],
      seenChatId: () => 'c',
      readingMessageId: () => undefined,
    });
    hear('2026-01', 1);
    vi.advanceTimersByTime(500);
    expect(count()).toBe(0);
    hear('2026-02', 0);
    vi.advanceTimersByTime(1000);
    expect(count()).toBe(0);
    hear('2026-02', 1);
    vi.advanceTimersByTime(500);
    hear('2026-02', 2);
    vi.advanceTimersByTime(500);
    expect(count()).toBe(2);
    // The person has marked a message as unread.
    hear('2026-01', 3);
    expect(count()).toBe(3);

    // They go on reading in another window.
    close();
    const justNow = new Date().toISOString();
    hear(justNow, 0);
    hear(justNow, 1);
    expect(count()).toBe(0);
    vi.advanceTimersByTime(1000);
    expect(count()).toBe(1);
  });

  it('counts a message that comes while all counts are being read again', async () => {
    vi.useFakeTimers();
    const mark = { internalChatId: 'c', lastReadDateTime: new Date().toISOString() };
    const hear = (unreadMentionCount: number) =>
      page.hear({
        type: 'InternalChatReadInformationUpdated',
        orgId: 'org',
        ...mark,
        unreadMessageCount: unreadMentionCount,
        unreadMentionCount,
      });
    hear(0);
    page.comeBackOnline();
    hear(1);
    page.answer('/readinformations', [{ ...mark, unreadMessageCount: 0, unreadMentionCount: 0 }]);
    await vi.advanceTimersByTimeAsync(1000);
    expect(page.store.unreadsMap().get('c')?.unreadMentionCount).toBe(1);
  });

  it('knows what became of a file before its message comes', () => {
    const attachment = (chatFileId: string): MessageAttachment => ({
      chatFileId,
      fileName: chatFileId,
      uploadStatus: 'InProgress',
    });
    const chatFile = { id: 'done', fileName: 'done', width: 5, previewStatus: 'Ready' } as const;
    page.hear({ type: 'FileUploadCompleted', chatId: 'c', chatFileId: 'done', chatFile });
    page.hear({ type: 'FileUploadError', chatId: 'c', chatFileId: 'lost' });
    page.hear(posted({ attachments: ['done', 'lost', 'slow'].map(attachment) }));
    page.hear({ type: 'FilePreviewStatusUpdated', chatFileId: 'done', previewStatus: 'Processing' });
    expect(channelState().messages.entities[0]?.attachments).toMatchObject([
      { uploadStatus: 'Completed', width: 5, previewStatus: 'Ready' },
      { uploadStatus: 'InError' },
      { uploadStatus: 'InProgress' },
    ]);
  });

  it('knows it as well while the first page of the chat is on its way', async () => {
    const attachments = [{ chatFileId: 'done', fileName: 'done', uploadStatus: 'InProgress' }] as const;
    const loading = page.store.loadMessagesForChannel({ channelId: 'd', request: { items: 50 } });
    page.hear({ type: 'FileUploadCompleted', chatId: 'd', chatFileId: 'done', chatFile: {} as ChatFile });
    page.hear(posted({ chatId: 'd', attachments }));
    page.answer('/messages', [message({ chatId: 'd', attachments })]);
    await loading;
    const [shown] = page.store.channelSignalState('d')().messages.entities;
    expect(shown?.attachments?.[0]?.uploadStatus).toBe('Completed');
  });

  it('tells everywhere when a file has arrived, but lets no older copy of a message undo an edit', async () => {
    const attachments = [{ chatFileId: 'f', fileName: 'f', uploadStatus: 'InProgress' }] as const;
    page.hear(posted({ attachments }));
    await page.store.loadReferencedMessageById({ messageId: 'm', channelId: 'c' });
    page.hear({ type: 'FileUploadCompleted', chatId: 'c', chatFileId: 'f', chatFile: {} as ChatFile });
    const body = [{ type: 'TextMessageBlock', text: 'better' }] as const;
    page.hear(posted({ body, editedDateTime: '2026-01-01T10:01:00.000Z' }));
    page.hear(posted({ attachments }));
    const quote = page.store.referenceMessageMap().get('m');
    for (const copy of [channelState().messages.entities[0], quote]) {
      expect([copy?.body[0]?.text, copy?.attachments?.[0]?.uploadStatus]).toEqual(['better', 'Completed']);
    }
  });

  it('learns with the settings of a chat whether it is muted', async () => {
    const loading = page.store.getChannelNotificationSettings('c');
    page.answer('/notificationSetting', { internalChatId: 'c', notificationSetting: 'NoMessages' });
    await loading;
    expect(chat().isMuted).toBe(true);

    // The person has removed the settings of all chats at once, with the muted sound.
    page.hear({ type: 'ChatNotificationSettingsRemoved' });
    expect(chat().isMuted).toBe(false);
    expect(page.store.channelSignalState('c')().channelNotificationsSettings).toEqual({});
  });

  it('saves changed notification settings on top of what another window has changed meanwhile', async () => {
    const SETTINGS = '/globalNotificationSettings';
    page.hear({ type: 'GlobalNotificationSettingUpdated', isSoundMuted: false, notificationHours: null });
    const first = page.store.updateGlobalNotificationSettings({ isSoundMuted: true });
    const second = page.store.updateGlobalNotificationSettings({ notificationHours: [] });
    await vi.waitFor(() => expect(page.answer(SETTINGS, {})).toMatchObject({ isSoundMuted: true }));
    await first;
    page.hear({
      type: 'GlobalNotificationSettingUpdated',
      isSoundMuted: true,
      notificationSetting: 'NoMessages',
      notificationHours: null,
    });
    await vi.waitFor(() =>
      expect(page.answer(SETTINGS, {})).toMatchObject({
        isSoundMuted: true,
        notificationSetting: 'NoMessages',
        notificationHours: [],
      }),
    );
    await second;
    expect(page.store.globalNotificationSettings()).toMatchObject({
      notificationSetting: 'NoMessages',
      notificationHours: [],
    });
  });

  it('keeps the last 50 of the messages that only this client shows', () => {
    for (let number = 0; number <= 50; number++) {
      page.hear({ type: 'EphemeralMessagePosted', channelId: 'c', text: `${number}` });
    }
    page.hear({ type: 'EphemeralMessagePosted', channelId: 'unknown', text: 'x' });
    const shown = page.store.ephemeralMessages('c')();
    expect([shown.length, shown[0]?.body[0]?.text, page.store.ephemeralMessages('unknown')()]).toEqual([
      50,
      '1',
      [],
    ]);
    page.store.dismissEphemeralMessage(shown[0] as ChatMessage);
    expect(page.store.ephemeralMessages('c')()).toHaveLength(49);
  });

  it('keeps quotes on screen through a gap in the connection, until they are read again', async () => {
    const quote = () => page.store.referenceMessageMap().get('q')?.body[0]?.text;
    const quoted = (text: string) => message({ id: 'q', body: [{ type: 'TextMessageBlock', text }] });
    const loading = page.store.loadReferencedMessageById({ messageId: 'q', channelId: 'c' });
    page.answer('/messages/q', quoted('before'));
    await loading;
    page.hear(posted({ replyToMessageId: 'q' }));
    page.store.openConversation({ chatIds: () => ['c'], readingMessageId: () => undefined });
    page.comeBackOnline();
    expect(quote()).toBe('before');
    const refreshing = page.store.refreshConversation('c');
    page.answer('/messages', [message({ replyToMessageId: 'q' })]);
    page.answer('/threadsummaries', []);
    await vi.waitFor(() => page.answer('/messages/q', quoted('after')));
    await refreshing;
    expect(quote()).toBe('after');
  });

  it("goes on after a message that it can't follow", () => {
    page.hear({ type: 'MessagePostedV2', orgId: 'org' } as never);
    page.hear({ type: 'constructor' } as never);
    page.hear(posted());
    expect(channelState().messages.entities).toHaveLength(1);
  });
});

it('finds the message that a thread hangs on in its channel, also for an answer in the thread', async () => {
  const page = new ChatPage();
  await page.load({
    chats: [
      { id: 'c', type: 'Private', spaceId: 's' },
      { id: 't', type: 'Thread', parentChannelId: 'c', parentMessageId: 'q' },
    ],
  });
  const loading = page.store.loadReferencedMessageById({ messageId: 'q', channelId: 't' });
  page.answer('/spaces/s/channels/c/messages/q', message({ id: 'q' }));
  await loading;
  expect(page.store.referenceMessageMap().get('q')?.chatId).toBe('c');

  // A channel can be marked as unread even when its own messages aren't loaded.
  void page.store.markAsUnread('q', 'c');
  const { request } = page.http.expectOne(({ url }) => url.endsWith('/c/setLastReadTimestamp'));
  expect(request.body).toEqual({ lastReadDateTime: '2026-01-01T09:59:59.999Z' });
});

it('loads the settings once the person may read chats, also when that is known only after the start', () => {
  const page = new ChatPage();
  const asked = () => page.http.match(({ url }) => url.endsWith('/user/halvioSettings')).length;
  TestBed.tick();
  expect(asked()).toBe(0);
  page.mayReadChats.set(true);
  TestBed.tick();
  // Two requests: for the settings of this org, and for those of all orgs.
  expect(asked()).toBe(2);
});

it('counts unread direct messages as mentions, also those told of before their chat is there', async () => {
  const page = new ChatPage();
  void page.store.initializeLeftNavData();
  page.hear({
    type: 'InternalChatReadInformationUpdated',
    orgId: 'org',
    internalChatId: 'd',
    lastReadDateTime: '2026',
    unreadMessageCount: 3,
    unreadMentionCount: 0,
  });
  await page.load({ chats: [{ id: 'd', type: 'Direct', memberships: [member('me'), member('ben')] }] });
  expect(page.store.unreadsMap().get('d')?.unreadMentionCount).toBe(3);
});

it('brings nothing back that was taken away while it was being read', async () => {
  const page = new ChatPage();
  const pause = () => new Promise((resolve) => setTimeout(resolve));
  const gone = { id: 'gone', type: 'Private', memberships: [member('me')] } as const;
  const thread = { internalChatId: 't', parentChannelId: 'c', unreadMessageCount: 1, unreadMentionCount: 0 };
  const lists = page.load({ chats: [gone] });
  page.hear({ type: 'InternalChatArchived', internalChatId: 'gone' });
  await pause();
  ['/spaces', '/sections', '/user/internalchats'].forEach((list) => page.answer(list, []));
  await lists;

  void page.store.loadChannel('gone');
  page.hear({ type: 'InternalChatMembersRemoved', internalChatId: 'gone', userIds: ['me'] });
  page.answer('/user/internalchats/gone', gone);
  await pause();
  page.http.expectOne(({ url }) => url.endsWith('/user/internalchats/gone'));

  void page.store.loadSpace('s');
  const ben = { ...person('ben'), role: 'Contributor' } as never;
  page.hear({ type: 'SpaceMembersAdded', spaceId: 's', users: [ben] });
  page.answer('/spaces/s', { id: 's', memberships: [] });
  await pause();
  page.answer('/spaces/s', { id: 's', memberships: [ben] });

  void page.store.initializeHalvioRequests();
  page.hear({ type: 'HalvioRequestDeleted', requestId: 'r' });
  page.answer('/halvioRequests', [{ id: 'r', recipientCanCompleteRequest: true }]);

  page.hear({ type: 'InternalChatReadInformationUpdated', orgId: 'org', lastReadDateTime: '', ...thread });
  page.comeBackOnline();
  page.hear({ type: 'InternalChatArchived', internalChatId: 't' });
  page.answer('/readinformations', [thread]);
  await pause();
  const { channels, halvioRequests, childUnreadsMap } = page.store;
  expect([channels(), halvioRequests(), childUnreadsMap().size]).toEqual([[], [], 0]);
});

it('sends a lost read mark again, unless somebody has moved it since', async () => {
  const page = new ChatPage();
  await page.load({
    chats: [
      { id: 'c', type: 'Private' },
      { id: 'd', type: 'Private' },
    ],
  });
  const marks = () => page.http.match(({ url }) => url.endsWith('/setLastReadTimestamp'));
  const lose = async (chatId: string) => {
    const sent = page.store.setLastReadTimestamp(chatId, '2026-02').catch(() => undefined);
    marks()[0]?.error(new ProgressEvent('error'));
    await sent;
  };
  await lose('c');
  await lose('d');
  page.hear({
    type: 'InternalChatReadInformationUpdated',
    orgId: 'org',
    internalChatId: 'd',
    lastReadDateTime: '2026-01',
    unreadMessageCount: 1,
    unreadMentionCount: 0,
  });
  page.comeBackOnline();
  expect(marks().map(({ request }) => request.url)).toEqual([expect.stringContaining('/c/')]);
});

it('reads a thread again that may have changed during a gap in the connection, once it is opened', async () => {
  const page = new ChatPage();
  await page.load({ chats: [{ id: 'c', type: 'Private' }] });
  const open = async (name: string) => {
    const loading = page.store.loadChannel('t');
    page.http
      .match(({ url }) => url.endsWith('/user/internalchats/t'))
      .forEach((asked) => asked.flush({ id: 't', type: 'Thread', parentChannelId: 'c', name }));
    await loading;
    return page.store.channelMap().get('t')?.name;
  };
  expect([await open('before'), await open('unasked')]).toEqual(['before', 'before']);
  page.comeBackOnline();
  expect(await open('after')).toBe('after');
});

it('shows a channel at which the person only looks for as long as it is there, without its messages', async () => {
  const page = new ChatPage();
  const id = '00000000-0000-4000-8000-000000000001';
  await page.load({ chats: [] });
  const open = async (...found: object[]) => {
    const loading = page.store.loadChannel(id);
    const own = page.http.expectOne(({ url }) => url.endsWith(`/user/internalchats/${id}`));
    own.flush(null, { status: 404, statusText: 'Not theirs' });
    await vi.waitFor(() => page.answer('[org]/internalchats', found));
    await loading;
    await page.store.refreshConversation(id);
    return page.store.channels().length;
  };
  expect(await open({ id, type: 'Public', memberships: [member('ben')] })).toBe(1);
  page.comeBackOnline();
  expect(await open()).toBe(0);
  expect(page.http.match(({ url }) => url.includes(`/${id}/`))).toEqual([]);
});

it('sends read marks one after the other, so that an older one never comes last', async () => {
  const page = new ChatPage();
  await page.load({ chats: [{ id: 'c', type: 'Private' }] });
  const sent = () =>
    page.http
      .match(({ url }) => url.endsWith('/setLastReadTimestamp'))
      .map((mark) => {
        mark.flush({});
        return (mark.request.body as { lastReadDateTime: string }).lastReadDateTime;
      });
  const marks = ['2026-02', '2026-03', '2026-04'].map((time) => page.store.setLastReadTimestamp('c', time));
  expect(sent()).toEqual(['2026-02']);
  await vi.waitFor(() => expect(sent()).toEqual(['2026-04']));
  await Promise.all(marks);
});

it('shows the latest counts of another org and the latest snooze, however slow the answers', async () => {
  const page = new ChatPage();
  await page.load({ chats: [] });
  const asked = (end: string) => page.http.match(({ url }) => url.endsWith(end));
  const hear = (type: string, fields: object) => page.hear({ type, ...fields } as never);
  const pause = () => new Promise((resolve) => setTimeout(resolve));

  for (let message = 1; message <= 3; message++) {
    hear('InternalChatReadInformationUpdated', { orgId: 'other', internalChatId: 'x' });
  }
  hear('DoNotDisturbStarted', { userId: 'me' });
  hear('DoNotDisturbEnded', { userId: 'me' });
  for (const [unreadMentions, isDndActive] of [
    [1, true],
    [3, false],
  ]) {
    const [counts, snoozes] = [asked('/externalUnreads'), asked('/globalNotificationSettings')];
    expect([counts.length, snoozes.length]).toEqual([1, 1]);
    counts[0]?.flush({ orgId: 'other', unreadMentions, unreadMessages: 3 });
    snoozes[0]?.flush({ isDndActive });
    await pause();
  }
  expect(asked('/externalUnreads')).toEqual([]);
  expect(page.store.externalUnreadMap().get('other')?.unreadMentions).toBe(3);
  expect(page.store.globalNotificationSettings()?.isDndActive).toBe(false);
});

it('lets nobody wait while lists that are there already are read again', async () => {
  const page = new ChatPage();
  const loading = page.load({ chats: [] });
  expect(page.store.channelsLoading()).toBe(true);
  await loading;
  page.comeBackOnline();
  page.http.expectOne(({ url }) => url.endsWith('/spaces'));
  expect(page.store.channelsLoading()).toBe(false);
});

it.each([true, false])('tells of lists that fail only whoever may read chats: %s', async (mayRead) => {
  const page = new ChatPage();
  page.mayReadChats.set(mayRead);
  const loading = page.store.initializeLeftNavData();
  page.http
    .match(({ url }) => !url.includes('Settings'))
    .forEach((request) => request.flush({}, { status: 403, statusText: 'Forbidden' }));
  await loading;
  expect(page.store.listsStatus()).toBe('failed');
  expect((TestBed.inject(Feedback) as FeedbackRecorder).errors.length > 0).toBe(mayRead);
});

import { signal } from '@angular/core';

import { Announcement, ChatMessage } from '@common/protocol/chat-records';

import { ChatPage, member } from '../../testing/chat-page';

const announcement = (fields: Partial<Announcement> = {}): Announcement => ({
  id: 'a',
  body: [{ type: 'TextMessageBlock', text: 'Closed on Friday' }],
  status: 'Published',
  ...fields,
});
const message = (chatId: string, copy?: Announcement): ChatMessage => ({
  id: copy ? `${chatId}-a` : `${chatId}-text`,
  chatId,
  body: [copy ? { type: 'AnnouncementMessageBlock', announcementId: copy.id } : { type: 'TextMessageBlock' }],
  createdDateTime: copy ? '2026-01-02T10:00:00.000Z' : '2026-01-01T10:00:00.000Z',
  announcements: copy && [copy],
});

describe('Announcements', () => {
  let page: ChatPage;
  const onScreen = signal<readonly string[]>(['here']);
  const shownIn = (chatId: string) =>
    page.store
      .channelSignalState(chatId)()
      .messages.entities.map(({ announcements }) => announcements?.[0]?.status ?? 'text');
  const settled = () => new Promise((resolve) => setTimeout(resolve));

  beforeEach(async () => {
    onScreen.set(['here']);
    page = new ChatPage();
    await page.load({
      chats: ['here', 'there', 'late'].map((id) => ({ id, type: 'Direct', memberships: [member('me')] })),
    });
    page.store.openConversation({ chatIds: onScreen, readingMessageId: () => undefined });
    for (const chatId of ['here', 'there']) {
      void page.store.loadMessagesForChannel({ channelId: chatId, request: { items: 50 } });
      page.answer(`${chatId}/messages`, [message(chatId), message(chatId, announcement())]);
      await settled();
    }
  });

  it('are asked for once, however many messages show them', () => {
    const { request } = page.http.expectOne(({ url }) => url.endsWith('announcements/search'));
    expect(request.body).toEqual({ announcementIds: ['a'] });
  });

  it('change in all messages that show them, with news about their files', async () => {
    const file = { chatFileId: 'f', fileName: 'plan.pdf', uploadStatus: 'InProgress' } as const;
    page.hear({ type: 'AnnouncementUpdated', announcement: announcement({ attachments: [file] }) });
    page.hear({ type: 'AnnouncementFileUploadError', announcementFileId: 'f' });
    const copies = ['here', 'there'].map(
      (chatId) =>
        page.store.channelSignalState(chatId)().messages.entityMap.get(`${chatId}-a`)?.announcements,
    );
    expect(copies).toMatchObject(copies.map(() => [{ attachments: [{ uploadStatus: 'InError' }] }]));
    expect(page.store.announcementMap().get('a')?.attachments?.[0]?.uploadStatus).toBe('InError');
  });

  it('leave the list when they were deleted unnoticed, or while it was being read', async () => {
    page.hear({ type: 'AnnouncementCreated', announcement: announcement({ id: 'gone' }) });
    const loading = page.store.loadAllAnnouncements();
    page.hear({ type: 'AnnouncementUpdated', announcement: announcement({ status: 'Deleted' }) });
    page.answer('v1/announcements', [announcement(), announcement({ id: 'b' })]);
    await settled();
    page.answer('v1/announcements', [announcement({ id: 'b' })]);
    await loading;
    expect(page.store.announcements().map(({ id }) => id)).toEqual(['b']);
  });

  it('stay marked where somebody sees them deleted until they leave, and go at once elsewhere', async () => {
    void page.store.loadMessagesForChannel({ channelId: 'late', request: { items: 50 } });
    page.hear({ type: 'AnnouncementUpdated', announcement: announcement({ status: 'Deleted' }) });
    // This answer is older than the deletion of the announcement.
    page.answer('late/messages', [message('late'), message('late', announcement())]);
    await settled();
    expect(['here', 'there', 'late'].map(shownIn)).toEqual([['text', 'Deleted'], ['text'], ['text']]);
    page.http.expectOne(({ url }) => url.endsWith('there/readinformations'));

    onScreen.set(['there']);
    await settled();
    expect(shownIn('here')).toEqual(['text']);
    page.http.expectOne(({ url }) => url.endsWith('here/readinformations'));
    expect(page.store.announcements()).toEqual([]);
  });
});

/*
 * Checks which requests the chat clients send, with no server behind them: HttpTestingController
 * catches the requests, and the tests compare method, address, query and body. All tests but the
 * one for a public channel go through requestOf, which starts a call and takes its request without
 * answering it. That one test needs an answer, because it looks at the result.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';

import { ChatTypes } from '@common/protocol/chat-enums';

import { LoggerService } from '../../logging/logger.service';
import { ChatReference } from './chat-paths';
import { ChatFilesApi } from './chat-files-api';
import { ChatsApi } from './chats-api';
import { FileUploadsApi } from './file-uploads-api';
import { MessagesApi } from './messages-api';
import { NotificationSettingsApi } from './notification-settings-api';
import { ReadingApi } from './reading-api';

/**
 * The slash in the space id shows that ids are escaped: CHANNEL expects s%2F1.
 */
const channel: ChatReference = { id: 'c', type: ChatTypes.Private, spaceId: 's/1' };
/**
 * Has a space id too, which must not show up in its addresses, since the type decides.
 */
const direct: ChatReference = { id: 'd', type: ChatTypes.Direct, spaceId: 's' };

const CHANNEL = 'v1/orgs/[org]/spaces/s%2F1/channels/c';
const CHAT = 'v1/orgs/[org]/internalchats/d';
const OWN_CHAT = 'v1/orgs/[org]/user/internalchats/d';

describe('the chat clients', () => {
  const logger = { error: vi.fn() };
  let chats: ChatsApi;
  let messages: MessagesApi;
  let notifications: NotificationSettingsApi;
  let http: HttpTestingController;

  beforeEach(() => {
    // The logger is one object for all the tests, so without this its call count would add up from
    // one to the next.
    logger.error.mockClear();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: LoggerService, useValue: logger },
      ],
    });
    chats = TestBed.inject(ChatsApi);
    messages = TestBed.inject(MessagesApi);
    notifications = TestBed.inject(NotificationSettingsApi);
    http = TestBed.inject(HttpTestingController);
  });

  function requestOf(call: () => Promise<unknown>) {
    // The request is never answered, so the promise stays open and is dropped. The client has to
    // send its request before it first waits for anything, as expectOne looks right away.
    void call();
    // Fails unless exactly one request is open, and takes it off the open ones, so a test can call
    // requestOf twice.
    const { method, url, params, body } = http.expectOne(() => true).request;
    return { line: `${method} ${url.replace(/^api\//, '')}`, query: params, body: body as unknown };
  }

  it.each<[string, (chat: ChatReference) => Promise<unknown>, string, string]>([
    [
      'posts',
      (chat) => messages.postChatMessage(chat, { body: [] }),
      `POST ${CHANNEL}/messages`,
      `POST ${CHAT}/messages`,
    ],
    [
      'lists',
      (chat) => messages.getInternalChatMessages(chat),
      `GET ${CHANNEL}/messages`,
      `GET ${CHAT}/messages`,
    ],
    [
      'reads one message',
      (chat) => messages.getInternalChatMessage(chat, 'm'),
      `GET ${CHANNEL}/messages/m`,
      `GET ${OWN_CHAT}/messages/m`,
    ],
    [
      'takes back a reaction',
      (chat) => messages.removeReaction(chat, 'm', ':+1:'),
      `DELETE ${CHANNEL}/messages/m/reactions?emoji=%3A%2B1%3A`,
      `DELETE ${OWN_CHAT}/messages/m/reactions?emoji=%3A%2B1%3A`,
    ],
    [
      'lists pins',
      (chat) => messages.getPinnedMessages(chat),
      `GET ${CHANNEL}/pinnedmessages`,
      `GET ${OWN_CHAT}/pinnedmessages`,
    ],
    [
      'lists files',
      (chat) => TestBed.inject(ChatFilesApi).getChannelFiles(chat),
      `GET ${CHANNEL}/files`,
      `GET ${CHAT}/files`,
    ],
    ['archives', (chat) => chats.archiveChat(chat), `POST ${CHANNEL}/archive`, `POST ${CHAT}/archivechat`],
  ])(
    '%s below the space for channels, below the org or person for other chats',
    (_, call, inSpace, elsewhere) => {
      expect(requestOf(() => call(channel)).line).toBe(inSpace);
      expect(requestOf(() => call(direct)).line).toBe(elsewhere);
    },
  );

  const time = '2026-03-04T05:06:07.089Z';
  // The sign of the count picks the side and its size the number: -50 asks for 50 messages before
  // the time, newest first, and 50 for those after it, oldest first. Without a time, or with 0,
  // neither a filter nor $top is sent.
  it.each([
    [undefined, -50, { $orderBy: 'CreatedDateTime desc' }],
    [time, 0, { $orderBy: 'CreatedDateTime desc' }],
    [time, -50, { $filter: `CreatedDateTime lt ${time}`, $top: '50', $orderBy: 'CreatedDateTime desc' }],
    [time, 50, { $filter: `CreatedDateTime gt ${time}`, $top: '50', $orderBy: 'CreatedDateTime asc' }],
    [
      'no time',
      -50,
      {
        $filter: 'CreatedDateTime lt 1970-01-01T00:00:00.000Z',
        $top: '50',
        $orderBy: 'CreatedDateTime desc',
      },
    ],
  ])('asks for the messages next to %s, count %s', (cursor, count, expected) => {
    const { query } = requestOf(() => messages.getInternalChatMessages(direct, cursor, count));
    expect(Object.fromEntries(query.keys().map((key) => [key, query.get(key)]))).toEqual(expected);
    // A cursor that is no date is taken as the start of 1970 and logged once.
    expect(logger.error).toHaveBeenCalledTimes(cursor === 'no time' ? 1 : 0);
  });

  it('finds one public channel, and sends no filter that an id could change', async () => {
    // Nothing is flushed for this call, so it can only settle if it sends no request.
    await expect(chats.getPublicChannel("x' or Type eq 'Private")).resolves.toBeUndefined();
    const found = chats.getPublicChannel('0f0e1d2c-3b4a-4958-8776-655443322110');
    // The answer has to come before the await below, or the test would hang. The empty list makes
    // the result undefined.
    http
      .expectOne(
        ({ params }) =>
          params.get('$filter')?.endsWith('Id eq 0f0e1d2c-3b4a-4958-8776-655443322110') ?? false,
      )
      .flush([]);
    await expect(found).resolves.toBeUndefined();
  });

  it('keeps an empty body apart from an empty object', () => {
    expect(requestOf(() => TestBed.inject(ReadingApi).markAllChannelsAsRead()).body).toBe('null');
    expect(requestOf(() => notifications.resumeGlobalNotifications()).body).toEqual({});
  });

  it('clears the notification setting of a chat with null', () => {
    const settings = { userId: 'u', internalChatId: 'd', isSoundMuted: true };
    // The two ids stay out of the body, and the missing setting is sent as an explicit null.
    expect(requestOf(() => notifications.updateNotificationSettingsForChannel(settings)).body).toEqual({
      isSoundMuted: true,
      notificationSetting: null,
    });
  });

  it('numbers the pieces of a file in text', () => {
    const chunk = new Blob(['x']);
    const { body } = requestOf(() =>
      TestBed.inject(FileUploadsApi).uploadFileChunk(direct, 'f', { chunkIndex: 0, chunk }),
    );
    // FormData holds text, hence '0' and not the number.
    expect((body as FormData).get('chunkIndex')).toBe('0');
  });
});

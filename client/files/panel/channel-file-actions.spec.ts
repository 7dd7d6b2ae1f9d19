/*
 * Runs the commands of the files panel against a test page and checks what the user would notice:
 * the words of the question before a removal, the toast after pinning, and the target of a jump to
 * a message. Rows are built by the panel's own grouping code, so their names and labels come from
 * the same path as in the panel.
 */
import { TestBed } from '@angular/core/testing';

import { InMemoryChannelContext } from '@client/chat/screen-state/conversation/in-memory-channel-context';
import { ChatPage } from '@client/chat/testing/chat-page';
import { Feedback } from '@client/core/feedback/feedback';
import { FeedbackRecorder } from '@client/core/feedback/testing/feedback-recorder';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { ChatTypes } from '@common/protocol/chat-enums';

import { ChannelFileActions } from './channel-file-actions';
import { ChannelFileRow, RowSurroundings, groupFiles } from './channel-file-row';

const CHANNEL = { id: 'c', spaceId: 's', type: ChatTypes.Public };
const GENERAL = { isChannel: true, label: '#general' };
const PEOPLE = { isChannel: false, label: 'Ben, Mara' };

/**
 * The library holds the entry `logo` alone. An item that points to any other id gets a row whose
 * name is still a placeholder.
 */
const around: RowSurroundings = {
  today: new Date(2026, 2, 20),
  currentUserId: 'me',
  canDeleteOwn: true,
  canDeleteAny: true,
  library: new Map([['logo', { libraryFileId: 'logo', status: 'Available', fileName: 'logo.png' }]]),
  userNames: new Map([['ben', 'Ben']]),
  threadNames: new Map(),
};

/**
 * By default the item is a file sent by the current user, which leads to "your message". The given
 * fields replace the defaults, and a single item makes a single row in the first group.
 */
function rowOf(fields: object = {}): ChannelFileRow {
  const item = {
    chatFile: { id: 'f', fileName: 'plan.pdf' },
    messageId: 'm',
    sentByUserId: 'me',
    sentDateTime: '2026-03-12T10:00:00.000Z',
    isMessagePinned: false,
    ...fields,
  };
  return groupFiles([item], around)[0]?.rows[0] as ChannelFileRow;
}

/**
 * The page comes first, because TestBed takes no more configuration once something has been
 * injected from it.
 */
function start() {
  const page = new ChatPage();
  return { page, actions: TestBed.inject(ChannelFileActions) };
}

it.each([
  [{}, GENERAL, 'Delete "plan.pdf"?', 'your message in #general for everyone.'],
  [{ sentByUserId: 'ben' }, PEOPLE, 'Delete "plan.pdf"?', "Ben's message in this conversation for everyone."],
  [
    { chatFile: null, libraryFileId: 'logo' },
    GENERAL,
    'Remove "logo.png" from #general?',
    'removed from this channel. The original stays in Org Library.',
  ],
  [
    { chatFile: null, libraryFileId: 'unknown' },
    PEOPLE,
    'Remove "Loading file…" from this conversation?',
    "removed from this conversation. The library file isn't affected.",
  ],
])('asks before it removes %j', (fields, chat, title, message) => {
  const { actions } = start();
  // The stub never calls the callback it is given, so nothing is removed here.
  const confirm = vi.spyOn(TestBed.inject(DialogService), 'confirm').mockResolvedValue();
  // No await is needed: the method runs without a pause up to its call of `confirm`, so the call
  // is recorded by the next line.
  void actions.confirmDelete(CHANNEL, rowOf(fields), chat);
  expect(confirm.mock.calls[0]?.[0].title).toBe(title);
  expect(confirm.mock.calls[0]?.[0].message).toContain(message);
});

it.each([
  [false, 200, 'Pinned plan.pdf to #general'],
  [true, 200, 'Unpinned plan.pdf from #general'],
  [true, 500, 'There was an error unpinning plan.pdf. Please try again.'],
])('tells how pinning ended (pinned: %s, answer: %i)', async (isMessagePinned, status, text) => {
  const { page, actions } = start();
  // The promise is kept and awaited after the flush. Awaiting it here would hang, as the request
  // has no answer yet.
  const change = actions.togglePin(CHANNEL, rowOf({ isMessagePinned }), GENERAL);
  page.http
    .expectOne(
      ({ url, method }) => url.endsWith('/m/pin') && method === (isMessagePinned ? 'DELETE' : 'POST'),
    )
    .flush(null, { status, statusText: 'Answer' });
  await change;
  const { successes, errors } = TestBed.inject(Feedback) as FeedbackRecorder;
  // Both kinds of toast are joined into one list, so a second toast or one of the wrong kind with
  // another text fails the test as well.
  expect([...successes, ...errors.map(({ message }) => message)]).toEqual([text]);
});

it('leads to a message inside of another screen, once for each time it is asked', async () => {
  const { page, actions } = start();
  await page.load({ chats: [CHANNEL] });
  const context = TestBed.runInInjectionContext(() => new InMemoryChannelContext());
  context.setChannel('c');
  context.openPanel('files');
  // Stubbed so that the jump doesn't wait for a page of messages that nobody would answer.
  vi.spyOn(page.store, 'loadPageForMessage').mockResolvedValue();
  const tokens: unknown[] = [];
  for (let time = 0; time < 2; time++) {
    await actions.goToMessage(context, CHANNEL, rowOf().item);
    expect(context.messageTarget()).toMatchObject({ chatId: 'c', messageId: 'm' });
    tokens.push(context.messageTarget()?.token);
  }
  // Both targets name the same message, so only the token tells the second request from the first.
  expect(new Set(tokens).size).toBe(2);
  expect(context.activePanel()).toBeNull();
});

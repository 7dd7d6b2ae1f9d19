import { TestBed } from '@angular/core/testing';

import { ChatTypes } from '@common/protocol/chat-enums';

import { ChatPage } from '../../testing/chat-page';
import { HalvioDataState } from '../halvio-data-state';
import { InMemoryChannelContext } from './in-memory-channel-context';
import { MessageJumps } from './message-jumps';

const CHANNEL = { id: 'c', spaceId: 's', type: ChatTypes.Public };
const THREAD = { id: 't', spaceId: 's', type: ChatTypes.Thread, parentChannelId: 'c' };
const OTHER = { id: 'other', spaceId: 's', type: ChatTypes.Public };

it.each([
  ['c', { thread: undefined, target: 'c', mainView: undefined }],
  ['t', { thread: 't', target: 't', mainView: undefined }],
  ['other', { thread: undefined, target: undefined, mainView: 'other' }],
])('leads from a second view to a message in "%s"', async (chatId, expected) => {
  const page = new ChatPage();
  await page.load({ chats: [CHANNEL, THREAD, OTHER] });
  vi.spyOn(page.store, 'loadPageForMessage').mockResolvedValue();
  const inMainView = vi.spyOn(TestBed.inject(HalvioDataState), 'jumpToMessageInChat').mockResolvedValue();
  const context = TestBed.runInInjectionContext(() => new InMemoryChannelContext());
  context.setChannel('c');
  context.openPanel('pinned');

  await TestBed.inject(MessageJumps).jump(context, { chatId, messageId: 'm' });
  expect({
    thread: context.threadId(),
    target: context.messageTarget()?.chatId,
    mainView: inMainView.mock.calls[0]?.[0],
  }).toEqual(expected);
});

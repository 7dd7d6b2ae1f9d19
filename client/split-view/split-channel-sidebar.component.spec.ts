import { TestBed } from '@angular/core/testing';

import { InMemoryChannelContext } from '@client/chat/screen-state/conversation/in-memory-channel-context';
import { SplitChannelFacade } from '@client/chat/screen-state/split-channel.facade';
import { ChatPage } from '@client/chat/testing/chat-page';

import { SplitChannelSidebarComponent } from './split-channel-sidebar.component';

it('leads back from a thread that somebody archives', async () => {
  TestBed.overrideComponent(SplitChannelSidebarComponent, { set: { imports: [], template: '' } });
  const page = new ChatPage();
  await page.load({ chats: [{ id: 'c' }, { id: 't', type: 'Thread', parentChannelId: 'c' }] });
  TestBed.inject(SplitChannelFacade).setChannel('c');
  const { injector } = TestBed.createComponent(SplitChannelSidebarComponent).debugElement;
  TestBed.tick();
  const context = injector.get(InMemoryChannelContext);
  context.openPanel('threads');
  await context.openThread('t');
  page.hear({ type: 'InternalChatArchived', internalChatId: 't' });
  expect([context.channelId(), context.threadId(), context.activePanel()]).toEqual([
    'c',
    undefined,
    'threads',
  ]);
});

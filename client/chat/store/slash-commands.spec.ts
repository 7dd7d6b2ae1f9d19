import { Feedback } from '@client/core/feedback/feedback';
import { TestBed } from '@angular/core/testing';
import { ServiceBus } from '@client/core/bus/service-bus';

import { ChatPage, member, person } from '../testing/chat-page';

describe('slash commands', () => {
  let page: ChatPage;
  const offered = (chatId = 'c') => page.store.channelSlashCommands(chatId)?.map(({ command }) => command);
  const path = (chatId: string) => `channels/${chatId}/slashCommands`;
  const answer = async (end: string, ...commands: string[]) => {
    page.answer(
      end,
      commands.map((command) => ({ command, handlerType: 'Integration' })),
    );
    await new Promise((resolve) => setTimeout(resolve));
  };

  beforeEach(async () => {
    page = new ChatPage();
    await page.load({
      chats: ['c', 'd'].map((id) => ({ id, type: 'Private', name: id, memberships: [member('me')] })),
    });
  });

  it('belong to the chat that they were read for, and are read again when its apps may have changed', async () => {
    page.store.openConversation({ chatIds: () => ['c'], readingMessageId: () => undefined });
    void page.store.loadChannelSlashCommands('d');
    void page.store.loadChannelSlashCommands('c');
    await answer(path('c'), '/deploy');
    await answer(path('d'));
    expect([offered('c'), offered('d')]).toEqual([['/deploy'], []]);

    const joined = { type: 'InternalChatMembersAdded', internalChatId: 'c', chatType: 'Private' } as const;
    page.hear({
      ...joined,
      users: [{ ...person('bot', { userType: 'IntegrationBot' }), role: 'Contributor' }],
    });
    await answer(path('c'), '/deploy', '/remind');
    expect(offered()).toEqual(['/deploy', '/remind']);
    TestBed.inject(ServiceBus).publish('IntegrationChanged');
    await answer(path('c'), '/remind');
    expect(offered()).toEqual(['/remind']);
    // The list of a chat that isn't on screen is loaded only when somebody asks for it.
    page.http.verify();
    void page.store.loadChannelSlashCommands('d');
    await answer(path('d'), '/deploy');
    expect(offered('d')).toEqual(['/deploy']);
  });

  it('of the org are asked for again after they could not be loaded', async () => {
    const load = page.store.loadSlashCommands();
    page.http
      .expectOne(({ url }) => url.endsWith('[org]/slashCommands'))
      .flush(null, { status: 404, statusText: 'Not found' });
    await load;
    void page.store.loadSlashCommands();
    await answer('[org]/slashCommands', '/giphy');
    expect(page.store.slashCommands()).toHaveLength(1);
  });

  it.each([
    [403, "You don't have permission to use this command."],
    [404, "That command isn't available in this channel."],
    [429, "You're sending commands too quickly — try again shortly."],
    [502, 'There was an error running that command.'],
  ])('that fail with %i say "%s"', async (status, text) => {
    const showError = vi.spyOn(TestBed.inject(Feedback), 'showError');
    const running = page.store.invokeSlashCommand('c', { command: '/deploy', text: 'now' });
    const request = page.http.expectOne(({ method, url }) => method === 'POST' && url.endsWith(path('c')));
    expect(request.request.body).toEqual({ command: '/deploy', text: 'now' });
    request.flush(null, { status, statusText: 'No' });
    expect(await running).toBe(false);
    expect(showError).toHaveBeenCalledExactlyOnceWith(text);
    expect(page.http.match(({ method, url }) => method === 'GET' && url.endsWith(path('c')))).toHaveLength(
      status === 404 ? 1 : 0,
    );
  });
});

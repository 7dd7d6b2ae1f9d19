/*
 * Plays a conversation between two people against one running service: one sits at a client page
 * inside the test process, the other sends requests straight to the service. What the second
 * person does reaches the store by socket or by a later read, so expectations about it are mostly
 * polled and not checked at once. The service lives as long as the suite and keeps what earlier
 * tests made, while the page, the store and the screen state are new for each test. Tests
 * therefore make channels of their own and address them by id.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';

import { NewChat } from '@client/core/api/chat/chats-api';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { InternalChat } from '@common/protocol/chat-records';

import { HalvioDataState } from '../screen-state/halvio-data-state';
import { HalvioFacade } from '../store/halvio-facade';
import { ShownMessage } from '../store/shown-records';
import { OtherPerson, RunningService, startService } from './running-service';
import { SignedInPage } from './signed-in-page';

/** Ann sits at the client; Ben is somebody else. */
describe('the chats of a running service', () => {
  let service: RunningService;
  let ben: OtherPerson;
  let page: SignedInPage;
  let state: HalvioDataState;
  let store: HalvioFacade;

  // One service process serves all tests, and Ben stays signed in throughout. Starting it for each
  // test would give a clean slate, but at the price of a process start every time.
  beforeAll(async () => {
    service = await startService();
    ben = await OtherPerson.signIn(service, 'ben@northwind.example');
  });
  afterAll(() => service.stop());

  // The page has to be opened first, because it configures the TestBed; an `inject` before that
  // would create the injector too early. The left navigation is loaded here as well, so tests
  // begin with a filled list of spaces.
  beforeEach(async () => {
    page = await SignedInPage.open(service, 'ann@northwind.example');
    state = TestBed.inject(HalvioDataState);
    store = TestBed.inject(HalvioFacade);
    await store.initializeLeftNavData();
  }, 60_000);

  // Repeats the check until it no longer throws or the time of `vi.waitFor` is up. The tick comes
  // before each attempt because effects of signals run only then, and some results depend on them.
  const eventually = (check: () => unknown) =>
    vi.waitFor(async () => {
      TestBed.tick();
      await check();
    });
  // Gives an empty string while the spaces are not loaded, which would make a path without a space
  // id. It is therefore read at the time of the call and not once at the start.
  const space = () => store.spaces().find(({ name }) => name === 'Product')?.id ?? '';
  // Takes the first block of each loaded message, in the order of the store. Comparing the whole
  // list with `toEqual` thus also finds duplicates, gaps and a wrong order.
  const texts = (chatId: string) =>
    store
      .channelSignalState(chatId)()
      .messages.entities.map(({ body }) => body[0]?.text);
  // Finds a message by its present text, so after an edit the old text finds nothing. Keep the
  // message or its id beforehand if it is needed later.
  const held = (chatId: string, text: string) =>
    store
      .channelSignalState(chatId)()
      .messages.entities.find(({ body }) => body[0]?.text === text);

  /** A channel that Ben has made for both. */
  async function channel(name: string, memberUserIds = [page.userId], type = 'Private') {
    const path = `spaces/${space()}/channels`;
    // The id comes from the answer to Ben, which says nothing about Ann's client. Callers wait
    // until `channelMap` has the id before they count on the channel there.
    const id = await ben.send('POST', path, { type, name, memberUserIds, channelColor: 0 });
    return { id, path: `${path}/${id}` };
  }

  // Goes through the steps of a view: it announces the open conversation, navigates, loads the
  // record and then the messages. The returned function ends the announcement; as long as it isn't
  // called, the store treats the chat as shown.
  async function show(chatId: string) {
    const close = store.openConversation({ chatIds: () => [chatId], readingMessageId: () => undefined });
    await TestBed.inject(Router).navigate(['/', chatId]);
    await state.loadChannel(chatId);
    await state.initializeChannelState(chatId);
    return close;
  }

  // A negative number of items reads backwards from the oldest message held. With 81 to 130
  // loaded, it starts at 81 and brings 31 to 80.
  const older = (chatId: string) => {
    const timestampStart = store.channelSignalState(chatId)().messages.entities[0]?.createdDateTime;
    return state.loadMessages({ channelId: chatId, request: { items: -50, timestampStart } });
  };
  // The counterpart of `older`: a positive number reads forward from the newest message held.
  const newer = (chatId: string) => {
    const timestampStart = store.channelSignalState(chatId)().messages.entities.at(-1)?.createdDateTime;
    return state.loadMessages({ channelId: chatId, request: { items: 50, timestampStart } });
  };

  it('shows once what anybody writes, and follows edits, reactions, pins and deletions', async () => {
    const { id, path } = await channel('talk');
    await eventually(() => expect(store.channelMap().has(id)).toBe(true));
    await show(id);
    await state.postMessage({ chatId: id, message: { body: [{ type: 'TextMessageBlock', text: 'mine' }] } });
    await ben.post(path, 'his');
    // Ann's message reaches the store through her own posting and may be reported by the service
    // too, yet the list must contain it once.
    await eventually(() => expect(texts(id)).toEqual(['mine', 'his']));
    // Two messages are there but only one is unread, since her own doesn't count.
    await eventually(() => expect(state.unreadsMap().get(id)?.unreadMessageCount).toBe(1));

    // Fetched before the edit, as the text 'his' finds nothing afterwards. Reaction and pin also
    // come before the edit, so that the check below shows that new text doesn't wipe them out.
    const his = held(id, 'his') as ShownMessage;
    await store.addReaction(id, his.id, ':+1:');
    await store.pinMessage(id, his.id);
    await ben.send('PUT', `${path}/messages/${his.id}`, {
      body: [{ type: 'TextMessageBlock', text: 'better' }],
    });
    await eventually(() =>
      expect(held(id, 'better')).toMatchObject({
        pinnedByUserId: page.userId,
        reactions: [{ emoji: ':+1:', userIds: [page.userId] }],
      }),
    );
    await ben.send('DELETE', `${path}/messages/${his.id}`);
    await eventually(() => expect(texts(id)).toEqual(['mine']));
  });

  it('treats pins and quotes of a message that is not on screen like the message itself', async () => {
    const { id, path } = await channel('quoted');
    await eventually(() => expect(store.channelMap().has(id)).toBe(true));
    await ben.post(path, 'wise words');
    // The channel is new, so its only message is the first of the list.
    const [{ id: messageId }] = await ben.send<[ShownMessage]>('GET', `${path}/messages`);
    await ben.send('POST', `${path}/messages/${messageId}/pin`, {});
    // The chat is never opened here. The message gets into the store only as a quote and as a pin,
    // two copies that both have to follow the edit and the deletion.
    await state.loadReferenceMessage(messageId, id);
    await store.loadPinnedMessagesForChannel(id);
    const quote = () => state.referencedMessageMap().get(messageId)?.body[0]?.text;
    const pins = () =>
      store
        .channelSignalState(id)()
        .pinnedMessages.entities.map(({ body }) => body[0]?.text);
    expect([quote(), pins()]).toEqual(['wise words', ['wise words']]);

    await ben.send('PUT', `${path}/messages/${messageId}`, {
      body: [{ type: 'TextMessageBlock', text: 'wiser' }],
    });
    await eventually(() => expect([quote(), pins()]).toEqual(['wiser', ['wiser']]));
    await ben.send('DELETE', `${path}/messages/${messageId}`);
    // The copies end differently: the quote stays and shows a substitute text, while the pin
    // disappears from its list.
    await eventually(() => expect([quote(), pins()]).toEqual(['Original message has been deleted', []]));
  });

  it('keeps threads in step with their channel', async () => {
    const { id, path } = await channel('with-threads');
    await eventually(() => expect(store.channelMap().has(id)).toBe(true));
    await ben.post(path, 'question');
    await show(id);
    // No waiting is needed, because `show` has awaited the loading of the messages and the
    // question was posted before.
    const parentMessageId = held(id, 'question')?.id ?? '';
    const initialMessage = { body: [{ type: 'TextMessageBlock', text: 'answer' } as const] };
    const thread = { parentChannelId: id, parentMessageId, name: 'Questions', initialMessage };
    const threadId = (await state.createThread(thread)) ?? '';
    // The request names no members, yet the thread has both people in it as soon as `createThread`
    // is done. The link from the question to the thread may come later, hence the waiting in the
    // next step.
    expect(store.channelMap().get(threadId)?.memberships).toHaveLength(2);
    await eventually(() => expect(held(id, 'question')?.childThreadId).toBe(threadId));

    await ben.post(`internalchats/${threadId}`, 'thanks');
    const summary = () => state.allThreadSummaries().find((one) => one.id === threadId);
    await eventually(() => expect(summary()?.lastMessage?.body[0]?.text).toBe('thanks'));
    // The order counts in this comparison: Ann wrote 'answer' first, then Ben wrote 'thanks'.
    expect(summary()?.participants).toEqual([page.userId, ben.userId]);
    // Unread messages of a thread are counted under the id of the parent channel. It is one and
    // not two, because 'answer' is her own.
    await eventually(() => expect(state.childUnreadsMap().get(id)?.messages).toBe(1));

    await store.archiveChat(store.channelMap().get(threadId) as InternalChat);
    await eventually(() => expect(held(id, 'question')?.childThreadId).toBeFalsy());
    // Once the thread is archived the entry for the channel has to be gone altogether, not merely
    // stand at zero.
    expect([summary(), state.childUnreadsMap().get(id)]).toEqual([undefined, undefined]);
  });

  it('brings a hidden direct message back with its next message, and says so', async () => {
    const direct = {
      type: 'Direct',
      name: 'direct',
      memberUserIds: [ben.userId],
      channelColor: 0,
      spaceId: '',
    };
    const id = (await store.createChannel(direct as NewChat)) ?? '';
    const chat = () => store.channelMap().get(id);
    // The name given at creation isn't what is shown: a direct chat bears the name of the other
    // member.
    expect(chat()?.name).toBe('Ben Sato');
    // Creating the chat also navigates to it. Without waiting for that, the late navigation could
    // undo the move to the start page below.
    await eventually(() => expect(TestBed.inject(Router).url).toBe(`/${id}`));
    // `toContain` compares by identity, so the section must hold the very object that `channelMap`
    // holds, not an equal copy.
    await eventually(() =>
      expect(state.spaces()[0]?.sections.flatMap(({ channels }) => channels)).toContain(chat()),
    );

    await TestBed.inject(Router).navigate(['/']);
    // Makes sure that there is an unread entry to lose; otherwise its absence after hiding would
    // prove nothing.
    expect(state.unreadsMap().get(id)?.unreadMessageCount).toBeGreaterThan(0);
    await state.hideDirectChat(chat() as InternalChat);
    expect([chat(), state.unreadsMap().get(id)]).toEqual([undefined, undefined]);
    await ben.post(`internalchats/${id}`, 'are you there?');
    // The message alone must bring back the whole record, with its name, since hiding removed it
    // from the store.
    await eventually(() => expect(chat()?.name).toBe('Ben Sato'));
    await eventually(() => expect(page.notifications.join()).toContain('are you there?'));
  });

  it('leads to a message, but not away from where somebody has gone meanwhile', async () => {
    const [from, to, elsewhere] = [await channel('from'), await channel('to'), await channel('elsewhere')];
    // The channels are made one after another, so the wait is for the last of them.
    await eventually(() => expect(store.channelMap().has(elsewhere.id)).toBe(true));
    await ben.post(to.path, 'look here');
    const [{ id: messageId }] = await ben.send<[ShownMessage]>('GET', `${to.path}/messages`);
    const router = TestBed.inject(Router);
    await router.navigate(['/', from.id]);
    // Deliberately not awaited: the navigation to the third channel has to overtake the jump while
    // it is still under way.
    const jump = state.jumpToMessageInChat(to.id, messageId);
    await router.navigate(['/', elsewhere.id]);
    await jump;
    expect(router.url).toBe(`/${elsewhere.id}`);
    // A jump that is given up must still take back its loading mark, or the target would seem to
    // be loading from then on.
    expect(store.channelMap().get(to.id)?.isLoadingParticularMessage).toBe(false);

    // The same jump without interference does arrive, which shows that the first one was stopped
    // by the navigation and not by something else.
    await state.jumpToMessageInChat(to.id, messageId);
    await eventually(() => expect(router.url).toBe(`/${to.id}`));
  });

  it('pages through a long history without a gap, also after a jump into the past', async () => {
    const { id, path } = await channel('long');
    // Each post is awaited, so the numbers are also the order in time, which the slices below rely
    // on.
    for (let number = 1; number <= 130; number++) {
      await ben.post(path, `${number}`);
    }
    const all = Array.from({ length: 130 }, (_, index) => `${index + 1}`);
    await eventually(() => expect(store.channelMap().has(id)).toBe(true));
    await show(id);
    // Index 80 holds '81', so the chat opens with the newest 50 messages, 81 to 130. One page
    // further back begins at 31.
    expect(texts(id)).toEqual(all.slice(80));
    await older(id);
    expect(texts(id)).toEqual(all.slice(30));
    expect(store.channelSignalState(id)().loadedAllMessages).toBe(false);
    // Only 30 messages are left for a page of 50, and from this the end of the history is known.
    await older(id);
    expect(texts(id)).toEqual(all);
    expect(store.channelSignalState(id)().loadedAllMessages).toBe(true);

    // The jump replaces what was loaded by a window around the target: 6 to 54, which is 24
    // messages on either side of 30.
    await state.navigateToMessage(id, held(id, '30')?.id ?? '');
    expect(texts(id)).toEqual(all.slice(5, 54));
    expect(held(id, '30')?.vm?.isScrollTarget).toBe(true);
    state.completeMessageJump(id);
    // The new message is counted but not appended, because 55 to 130 are missing in between and
    // the list would have a gap. All 131 messages are unread, as nothing has marked them as read.
    await ben.post(path, '131');
    await eventually(() => expect(state.unreadsMap().get(id)?.unreadMessageCount).toBe(131));
    expect(texts(id)).toEqual(all.slice(5, 54));
    // From 54 to the end there are 77 messages, so two pages of up to 50 suffice. The second is
    // not full, and nothing newer remains to be loaded.
    await newer(id);
    await newer(id);
    expect(texts(id)).toEqual([...all.slice(5), '131']);
    expect(store.channelSignalState(id)().hasNewerMessagesToLoad).toBe(false);

    // The chat opens at its newest message, not where the earlier jump had led.
    await state.navigateToMessage(id, held(id, '30')?.id ?? '');
    state.completeMessageJump(id);
    await show(id);
    // Again 50 messages: 82 to 130 are 49, and '131' is the last.
    expect(texts(id)).toEqual([...all.slice(81), '131']);
  });

  it('shows what was written while the connection was down', async () => {
    const { id, path } = await channel('gap');
    await eventually(() => expect(store.channelMap().has(id)).toBe(true));
    await ben.post(path, 'before');
    await show(id);
    // Resolves only when the sockets are closed, so the next message can't slip through as an
    // event. It has to be fetched after the return.
    await page.goOffline();
    await ben.post(path, 'meanwhile');
    expect(texts(id)).toEqual(['before']);
    page.goOnline();
    await eventually(() => expect(texts(id)).toEqual(['before', 'meanwhile']));
  });

  it('keeps a chat open while the service stumbles, and leaves it when it is taken away', async () => {
    const router = TestBed.inject(Router);
    const { id, path } = await channel('closing');
    await eventually(() => expect(store.channelMap().has(id)).toBe(true));
    const unknown = '0f0e1d2c-3b4a-4958-8776-655443322110';
    // The failure is keyed by a part of the address, here the id. A status of 500 says nothing
    // about whether the chat exists, so the client has to stay where it is.
    page.failures.set(unknown, 500);
    await router.navigate(['/', unknown]);
    await state.loadChannel(unknown);
    // The failed id must not remain among the pending ones either.
    expect([router.url, store.pendingChannelIds()]).toEqual([`/${unknown}`, []]);

    await router.navigate(['/', id]);
    await ben.send('DELETE', `${path}/memberships/${page.userId}`);
    await eventually(() => expect(router.url).toBe(`/${state.initialChannel()?.id}`));
    // Guards the check above, which would also hold if the chat that was taken away were itself
    // the initial one.
    expect(router.url).not.toBe(`/${id}`);
  });

  // Each row pairs the words for the title with a call into the store. In both cases the event of
  // the removal was missed, so the loss has to be noticed from what is read afterwards.
  it.each([
    ['its messages are read again', () => store.handleOnline()],
    ['the list is loaded again', () => store.generation.onReload()],
  ])('leaves a chat that was taken away while the connection was down, once %s', async (_, comeBack) => {
    const { id, path } = await channel('lost');
    await eventually(() => expect(store.channelMap().has(id)).toBe(true));
    await show(id);
    await page.goOffline();
    await ben.send('DELETE', `${path}/memberships/${page.userId}`);
    await comeBack();
    const router = TestBed.inject(Router);
    await eventually(() => expect(router.url).toBe(`/${state.initialChannel()?.id}`));
    expect(router.url).not.toBe(`/${id}`);
  });

  it('shows the list when only the unread counts fail, and tries again at the next visit', async () => {
    page.failures.set('readinformations', 500);
    // The list was already loaded without trouble before the test, so a reload has to be started
    // for the failure to have an effect.
    store.generation.onReload();
    await store.initializeLeftNavData();
    expect(page.feedback.errors.map(({ message }) => message)).toEqual([
      'There was an error getting unread counts.',
    ]);
    // The list counts as loaded and the waiting is over, but the navigation as a whole doesn't
    // count as loaded. This is what leaves room for the second attempt.
    expect([store.hasLoadedChannels(), state.isInitializing(), store.hasLoadedLeftNavData()]).toEqual([
      true,
      false,
      false,
    ]);
    page.failures.clear();
    await store.initializeLeftNavData();
    // If the socket opens only now, everything is read once more.
    await eventually(() => expect(store.hasLoadedLeftNavData()).toBe(true));
  });

  it.each(['Public', 'Private'] as const)(
    'reads a %s channel anew for whoever comes back to it, with its threads',
    async (type) => {
      const { id, path } = await channel('revolving', [page.userId], type);
      await eventually(() => expect(store.channelMap().has(id)).toBe(true));
      await ben.post(path, 'before');
      const close = await show(id);
      // Sent as a plain request, where `initialMessage` is the list of blocks itself, unlike the
      // object with a `body` that `createThread` takes.
      await ben.send('POST', 'internalchats', {
        type: 'Thread',
        name: 'Aside',
        parentChannelId: id,
        parentMessageId: held(id, 'before')?.id,
        initialMessage: [{ type: 'TextMessageBlock', text: 'first' }],
      });
      await eventually(() => expect(state.allThreadSummaries()[0]?.lastMessage).toBeDefined());
      const threadId = state.allThreadSummaries()[0]?.id ?? '';
      await state.initializeChannelState(threadId);
      expect(texts(threadId)).toEqual(['first']);

      await store.leaveChannel(id);
      // Leaving empties the messages of the channel and of its thread at once, even though the
      // view is still open.
      expect([texts(id), texts(threadId)]).toEqual([[], []]);
      // While a view shows the chat, its record has to stay.
      expect(store.channelMap().has(id)).toBe(true);
      close();
      // After closing, a private channel disappears, while a public one stays listed for people
      // who are not members. Its thread goes in either case.
      await eventually(() => expect(store.channelMap().has(id)).toBe(type === 'Public'));
      expect(store.channelMap().has(threadId)).toBe(false);

      await ben.post(path, 'meanwhile');
      await ben.post(`internalchats/${threadId}`, 'second');
      await ben.send('PATCH', path, { name: 'renamed' });
      await ben.send('POST', `${path}/memberships`, { userIdsToAdd: [page.userId] });
      // Waiting for the mere presence of the record would prove nothing for the public channel,
      // which never went away. The new name shows that the record is up to date.
      await eventually(() => expect(store.channelMap().get(id)?.name).toBe('renamed'));
      await show(id);
      expect(texts(id)).toEqual(['before', 'meanwhile']);
      // The record of the thread was dropped above, so it is loaded before its messages.
      await state.loadChannel(threadId);
      await state.initializeChannelState(threadId);
      expect(texts(threadId)).toEqual(['first', 'second']);
    },
  );

  it('reads the channels of a space anew for whoever comes back to it', async () => {
    const spaceId = await ben.send('POST', 'spaces', { name: 'Revolving' });
    const addTo = (place: string) =>
      ben.send('POST', `${place}/memberships`, { userIdsToAdd: [page.userId] });
    await addTo(`spaces/${spaceId}`);
    const path = `spaces/${spaceId}/channels`;
    const id = await ben.send('POST', path, { type: 'Private', name: 'inner', memberUserIds: [page.userId] });
    await eventually(() => expect(store.channelMap().has(id)).toBe(true));
    await ben.post(`${path}/${id}`, 'before');
    await show(id);
    expect(texts(id)).toEqual(['before']);

    await ben.send('DELETE', `spaces/${spaceId}/memberships/${page.userId}`);
    await eventually(() => expect(store.spaceMap().has(spaceId)).toBe(false));
    await ben.post(`${path}/${id}`, 'meanwhile');
    // Membership of the space and of the private channel are granted separately, the space first.
    await addTo(`spaces/${spaceId}`);
    await addTo(`${path}/${id}`);
    await eventually(() => expect(store.channelMap().has(id)).toBe(true));
    await show(id);
    expect(texts(id)).toEqual(['before', 'meanwhile']);
    // The comparison is exact, so a section left over from the first stay would show up as a
    // second entry.
    await eventually(() =>
      expect(
        state
          .spaceMap()
          .get(spaceId)
          ?.sections.map(({ name }) => name),
      ).toEqual(['Channels']),
    );
  });

  it('counts nothing of what is muted, also after a reload', async () => {
    const direct = { type: 'Direct', memberUserIds: [page.userId] };
    const directId = await ben.send('POST', 'internalchats', direct);
    const { id, path } = await channel('muted-thread');
    await ben.post(path, 'question');
    const [{ id: parentMessageId }] = await ben.send<[ShownMessage]>('GET', `${path}/messages`);
    const thread = { type: 'Thread', name: 'Noise', parentChannelId: id, parentMessageId };
    const threadId = await ben.send('POST', 'internalchats', thread);
    await store.initializeLeftNavData();
    // The setting is saved for a direct chat and for a thread, since the two are counted in
    // different places.
    for (const internalChatId of [directId, threadId]) {
      await store.updateChannelNotifications({
        userId: page.userId,
        internalChatId,
        notificationSetting: 'NoMessages',
      });
    }
    await store.hideDirectMessage({ id: directId } as InternalChat);
    // Starts over like a new page.
    store.reset();
    await store.initializeLeftNavData();
    await ben.post(`internalchats/${directId}`, 'psst');
    await ben.post(`internalchats/${threadId}`, 'psst');
    // The message brings the hidden chat back, and it must still be muted, which the emptied store
    // can know only from the service. The thread keeps a count of its own.
    await eventually(() => {
      expect(store.channelMap().get(directId)?.isMuted).toBe(true);
      expect(state.unreadsMap().get(threadId)?.unreadMessageCount).toBe(1);
    });
    // Although the thread has an unread message, its parent channel gets no entry, because the
    // thread is muted.
    expect(state.childUnreadsMap().has(id)).toBe(false);
  });

  it('keeps a channel that she was added to while the list was on its way', async () => {
    store.generation.onReload();
    // Not awaited, so that the channel is made while the list is being read. The answer may be
    // older than the channel, and taking it as the whole truth would drop the channel again.
    const load = store.initializeLeftNavData();
    const { id } = await channel('just-made');
    await load;
    await eventually(() => expect(store.channelMap().has(id)).toBe(true));
  });

  it('lets no sole owner leave', async () => {
    // Replaces the dialog, so that nothing opens and the words can be checked.
    const alert = vi.spyOn(TestBed.inject(DialogService), 'alert').mockReturnValue();
    const id = await store.createChannel({
      type: 'Private',
      name: 'own',
      memberUserIds: [ben.userId],
      channelColor: 0,
      spaceId: space(),
    });
    // Ben is in the channel too but isn't an owner, so it is the missing second owner that
    // matters, not an empty channel.
    await eventually(() => expect(store.channelMap().get(id ?? '')?.memberships).toHaveLength(2));
    await state.leaveChannel(id ?? '');
    expect(alert).toHaveBeenCalledWith(
      'Another owner must be assigned before you can leave this channel.',
      'Assign another owner',
      'Okay',
    );
  });
});

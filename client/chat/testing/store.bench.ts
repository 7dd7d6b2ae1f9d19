/*
 * Measures how long single socket events take in a store full of chats and messages, and which
 * derived values are computed again because of them. The store is filled through a test page that
 * answers the requests, then effects are set up that count their own runs. Each kind of event is
 * then sent many times, with a tick after it, and the results are printed as a table. Nothing is
 * asserted about the times, so a slower store doesn't fail here, short of the time limit.
 */
import { effect } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { ChatMessage } from '@common/protocol/chat-records';
import { ChatSocketMessage } from '@common/protocol/chat-socket-events';

import { ChatPage, member } from './chat-page';
import { HalvioDataState } from '../screen-state/halvio-data-state';

const CHATS = 500;
const MESSAGES = 100;
const MEMBERS = 40;
const SPACES = 10;
const RUNS = 200;

const memberships = Array.from({ length: MEMBERS }, (_, index) => member(index ? `u${index}` : 'me'));
/**
 * Minutes beyond 59 carry over into hours, so 150 gives half past two and the order in time
 * follows the number.
 */
const at = (minute: number) => new Date(Date.UTC(2026, 0, 1, 0, minute)).toISOString();
const message = (chatId: string, number: number): ChatMessage => ({
  id: `${chatId}-${number}`,
  chatId,
  userId: `u${number % MEMBERS}`,
  createdDateTime: at(number),
  body: [{ type: 'TextMessageBlock', text: `Message ${number}` }],
});

const spaces = Array.from({ length: SPACES }, (_, index) => ({
  id: `s${index}`,
  name: `Space ${index}`,
  memberships: memberships.map((one) => ({ ...one, spaceId: `s${index}`, role: 'Contributor' as const })),
}));
/**
 * Multiplying by 7919, which shares no factor with 500, gives each chat a different number in a
 * scattered order: 0, 419, 338. Sorting by name thus has real work to do. Every fifth chat is
 * direct, which makes 100 of them and 400 private ones.
 */
const chats = Array.from({ length: CHATS }, (_, index) => ({
  id: `c${index}`,
  name: `chat ${(index * 7919) % CHATS}`,
  status: 'Active' as const,
  ...(index % 5 ? { type: 'Private' as const, spaceId: `s${index % SPACES}` } : { type: 'Direct' as const }),
  // Each chat has a list of its own, as in answers of the service.
  memberships: [...memberships],
}));
/**
 * The leading `undefined` yields the section for direct chats, which belongs to no space.
 */
const sections = [undefined, ...spaces].map((space) => ({
  id: `rest of ${space?.id}`,
  type: space ? ('Channel' as const) : ('Dm' as const),
  spaceId: space?.id,
  name: '',
  chatIds: [],
  isDefault: true,
  displayOrder: 0,
}));

/** Prints what one event costs on a full store, and how much is computed again because of it. */
it('measures the chat store', { timeout: 60_000 }, async () => {
  const page = new ChatPage();
  const { store } = page;
  const state = TestBed.inject(HalvioDataState);
  await page.load({ spaces, sections, chats });
  for (const { id } of chats) {
    // Awaited only after the answer is given, as the loading can't finish before.
    const loading = store.loadMessagesForChannel({ channelId: id, request: { items: 50 } });
    page.answer(
      '/messages',
      Array.from({ length: MESSAGES }, (_, index) => message(id, index)),
    );
    await loading;
  }

  const runs: Record<string, number> = {};
  const watch = (name: string, read: () => unknown) =>
    TestBed.runInInjectionContext(() =>
      effect(() => {
        // Reading inside the effect is what makes it depend on the value, so it runs again only
        // when that value changes.
        read();
        runs[name] = (runs[name] ?? 0) + 1;
      }),
    );
  const shownId = 'c1';
  watch('chats', state.channels);
  watch('spaces', state.spaces);
  watch('unread total', state.unreadMessagesCount);
  watch('messages of the changed chat', () => store.channelSignalState(shownId)().messages.entities);
  watch('messages of another chat', () => store.channelSignalState('c2')().messages.entities);
  // Runs each effect for the first time, so that this doesn't count towards the first measurement.
  TestBed.tick();

  const results: Record<string, object> = {};
  const measure = (name: string, event: (run: number) => ChatSocketMessage) => {
    Object.keys(runs).forEach((key) => (runs[key] = 0));
    const times: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      // Built before the clock starts. The tick is inside the measured time, because the effects
      // run there.
      const socketMessage = event(run);
      const start = performance.now();
      page.hear(socketMessage);
      TestBed.tick();
      times.push(performance.now() - start);
    }
    times.sort((a, b) => a - b);
    // With 200 sorted times, the median is taken at index 100, the upper of the two middle ones.
    results[name] = {
      'median ms': Number(times[RUNS / 2]?.toFixed(3)),
      'slowest ms': Number(times.at(-1)?.toFixed(3)),
      'worked out anew': Object.keys(runs)
        .filter((key) => runs[key])
        .join(', '),
    };
  };
  // Numbers from 100 on continue after the loaded 0 to 99, so each event adds a message.
  measure('MessagePostedV2', (run) => ({
    type: 'MessagePostedV2',
    orgId: 'org',
    chatType: 'Private',
    message: message(shownId, MESSAGES + run),
  }));
  // Over 200 runs each of the 100 messages gets two reactions, from different users.
  measure('reaction', (run) => ({
    type: 'TeamChatMessageReactionAdded',
    chatId: shownId,
    messageId: `${shownId}-${run % MESSAGES}`,
    principalUserId: `u${run}`,
    emoji: ':+1:',
  }));
  // Time and count differ in each run, so no event repeats the one before.
  measure('read mark', (run) => ({
    type: 'InternalChatReadInformationUpdated',
    orgId: 'org',
    internalChatId: shownId,
    lastReadDateTime: at(run),
    unreadMessageCount: run,
    unreadMentionCount: 0,
  }));
  console.log(`${CHATS} chats, ${CHATS * MESSAGES} cached messages, ${RUNS} runs each`);
  console.table(results);
});

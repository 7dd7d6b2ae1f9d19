import { TestBed } from '@angular/core/testing';
import { signalState } from '@ngrx/signals';

import { MessagesApi } from '@client/core/api/chat/messages-api';
import { newCollection } from '@client/core/facade/collection-state';
import { Generation } from '@client/core/facade/generation';
import { provideFeedbackRecorder } from '@client/core/feedback/testing/feedback-recorder';
import { LoggerService } from '@client/core/logging/logger.service';
import { ChatMessage, InternalChat } from '@common/protocol/chat-records';

import { ChatStore } from '../../chat-store';
import { initialFacadeState } from '../../halvio-facade-state';
import { MessageLoader } from './message-loader';

const message = (number: number): ChatMessage => ({
  id: `${number}`,
  chatId: 'c',
  userId: 'u',
  body: [],
  createdDateTime: new Date(Date.UTC(2026, 0, 1, 0, number)).toISOString(),
});
const range = (from: number, to: number) =>
  Array.from({ length: Math.max(0, to - from + 1) }, (_, index) => message(from + index));

/** A chat of 200 messages, whose answers come when the test calls `answer`. */
describe('MessageLoader', () => {
  let waiting: (() => void)[];
  let store: ChatStore;
  let loader: MessageLoader;
  let hasFailed: boolean;

  beforeEach(() => {
    waiting = [];
    hasFailed = false;
    const later = <T>(read: () => T) =>
      new Promise<T>((resolve, reject) =>
        waiting.push(() => (hasFailed ? reject({ status: 503 }) : resolve(read()))),
      );
    const numberAt = (time: string) => (Date.parse(time) - Date.UTC(2026, 0, 1)) / 60_000;
    const api: Partial<MessagesApi> = {
      getInternalChatMessages: (_, cursor, count = 50) =>
        later(() => {
          const from = cursor ? numberAt(cursor) : 201;
          return count > 0 && cursor
            ? range(from + 1, Math.min(200, from + count))
            : range(Math.max(1, from - 50), from - 1).reverse();
        }),
      getPreviousMessages: (_, id) => later(() => range(Math.max(1, Number(id) - 24), Number(id) - 1)),
      getInternalChatMessage: (_, id) => later(() => message(Number(id))),
      getNextMessages: (_, id) => later(() => range(Number(id) + 1, Math.min(200, Number(id) + 24))),
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: MessagesApi, useValue: api },
        { provide: LoggerService, useValue: { warn: () => undefined } },
        provideFeedbackRecorder(),
      ],
    });
    const chat = { id: 'c', type: 'Private' } as InternalChat;
    const state = signalState({ ...initialFacadeState, channels: newCollection({ entities: [chat] }) });
    store = new ChatStore(
      state,
      new Generation(),
      () => '',
      () => undefined,
    );
    loader = TestBed.runInInjectionContext(
      () =>
        new MessageLoader(
          store,
          () => undefined,
          () => undefined,
        ),
    );
  });

  /** Answers requests until none is waiting any more. */
  async function answer() {
    while (waiting.length > 0) {
      waiting.splice(0).forEach((send) => send());
      await new Promise((resolve) => setTimeout(resolve));
    }
  }
  const held = () => {
    const { messages, hasNewerMessagesToLoad } = store.channelState('c')();
    const ids = messages.entities.map(({ id }) => Number(id));
    expect(ids.every((id, index) => index === 0 || id === (ids[index - 1] ?? 0) + 1)).toBe(true);
    return [ids[0], ids.at(-1), hasNewerMessagesToLoad];
  };
  const page = (items: number, number?: number) =>
    loader.loadMessagesForChannel({
      channelId: 'c',
      request: { items, timestampStart: number ? message(number).createdDateTime : undefined },
    });

  it('drops a page that was asked for before a jump', async () => {
    void page(50);
    void loader.loadPageForMessage('c', '60');
    await answer();
    expect(held()).toEqual([36, 84, true]);
  });

  it('lets a page be prepared before it joins the others, and drops it if they are gone by then', async () => {
    void page(50);
    await answer();
    for (const isPurged of [false, true]) {
      const before = held();
      const prepared = Promise.withResolvers<void>();
      const timestampStart = message(before[0] as number).createdDateTime;
      const request = { items: -50, timestampStart };
      const loading = loader.loadMessagesForChannel({
        channelId: 'c',
        request,
        prepare: () => prepared.promise,
      });
      await answer();
      expect(held()).toEqual(before);
      if (isPurged) {
        store.purgeMessages('c');
      }
      prepared.resolve();
      await loading;
      expect(held()).toEqual(isPurged ? [undefined, undefined, false] : [101, 200, false]);
    }
  });

  it('asks again for a jump that a reconnect overtook, and forgets one that gave way to another', async () => {
    const first = loader.loadPageForMessage('c', '60');
    void loader.refreshChannel('c');
    await answer();
    await first;
    expect(held()).toEqual([36, 84, true]);

    void loader.loadPageForMessage('c', '30');
    void loader.loadPageForMessage('c', '100');
    await answer();
    expect(held()).toEqual([76, 124, true]);
    void loader.loadPageForMessage('c', '30');
    void loader.reloadChannelFromLatest('c');
    await answer();
    expect(held()).toEqual([151, 200, false]);
  });

  it('keeps the mark of a target until the view is there, also while that of an earlier jump to it goes', async () => {
    const isMarked = () => store.channelState('c')().messages.entityMap.get('60')?.vm?.isScrollTarget;
    void loader.loadPageForMessage('c', '60');
    loader.clearFlash('c', '60');
    await answer();
    loader.clearFlash('c', '60');
    expect(isMarked()).toBe(true);
    loader.completeMessageJump('c');
    loader.clearFlash('c', '60');
    expect(isMarked()).toBe(false);
  });

  it('shows the newest messages when a jump fails', async () => {
    hasFailed = true;
    const jump = loader.loadPageForMessage('c', '60');
    waiting.splice(0).forEach((send) => send());
    await expect(jump).rejects.toEqual({ status: 503 });
    hasFailed = false;
    await answer();
    expect(held()).toEqual([151, 200, false]);
  });

  it('comes back from a gap to where somebody reads, and leaves no hole when it fails', async () => {
    void loader.loadPageForMessage('c', '60');
    await answer();
    void loader.refreshChannel('c', () => '70');
    await answer();
    expect(held()).toEqual([46, 94, true]);

    hasFailed = true;
    void loader.refreshChannel('c');
    await answer();
    store.applyToMessages('c', { type: 'posted', message: message(201) });
    expect(held()).toEqual([46, 94, true]);
    hasFailed = false;
    void page(50, 94);
    await answer();
    expect(held()).toEqual([46, 144, true]);
  });

  it('stays after a gap with whoever scrolls on before the messages come', async () => {
    void page(50);
    await answer();
    let reading: string | undefined;
    void loader.refreshChannel('c', () => reading);
    const newest = waiting.splice(0);
    void page(-50, 151);
    await answer();
    reading = '120';
    waiting.push(...newest);
    await answer();
    expect(held()).toEqual([96, 144, true]);

    void loader.refreshChannel('c', () => reading);
    reading = '97';
    await answer();
    expect(held()).toEqual([96, 144, true]);
    void loader.refreshChannel('c', () => reading);
    reading = '130';
    await answer();
    expect(held()).toEqual([106, 154, true]);
  });

  it('starts at the newest page when the rows that a view pages on from are gone', async () => {
    void page(50);
    await answer();
    store.purgeMessages('c');
    void page(-50, 151);
    await answer();
    expect(held()).toEqual([151, 200, false]);
  });

  it('sends one request for a page that is asked for again and again', async () => {
    void page(50);
    void page(50);
    expect(waiting).toHaveLength(1);
    await answer();
    void page(50);
    expect(waiting).toHaveLength(0);
  });
});

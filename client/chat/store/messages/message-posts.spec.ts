import { HttpRequest } from '@angular/common/http';

import { ChatMessage } from '@client/core/records/chat-records';

import { ChatPage } from '../../testing/chat-page';

afterEach(() => vi.useRealTimers());

it('sends a message that came back only once, when it had arrived after all', async () => {
  const page = new ChatPage();
  await page.load({ chats: [{ id: 'c', name: 'c', type: 'Private', spaceId: 's', status: 'Active' }] });
  vi.useFakeTimers();
  const body = [{ type: 'TextMessageBlock' as const, text: 'ok' }];
  const there: ChatMessage[] = [];
  const posts: unknown[] = [];
  let isOnline = true;
  /** Lets everything run; what is posted arrives, though its answer may be lost. */
  const settle = async () => {
    for (let second = 0; second < 10; second++) {
      await vi.advanceTimersByTimeAsync(1000);
      for (const request of page.http.match(({ url }: HttpRequest<unknown>) => url.endsWith('/messages'))) {
        if (request.request.method === 'POST') {
          posts.push(request.request.body);
          const createdDateTime = `2026-01-01T00:00:0${posts.length}.000Z`;
          there.push({ id: createdDateTime, chatId: 'c', createdDateTime, body });
          isOnline = false;
        }
        if (isOnline) {
          request.flush([...there]);
        } else {
          request.error(new ProgressEvent('error'));
        }
      }
    }
  };
  const send = async (isSentAgain: boolean) => {
    const outcome = page.store.postMessage({ chatId: 'c', message: { body }, isSentAgain }).then(
      () => 'sent',
      () => 'came back',
    );
    await settle();
    return outcome;
  };

  expect(await send(false)).toBe('came back');
  isOnline = true;
  expect(await send(true)).toBe('sent');
  expect(posts).toHaveLength(1);

  // The same words, written anew.
  await send(false);
  expect(posts).toHaveLength(2);
});

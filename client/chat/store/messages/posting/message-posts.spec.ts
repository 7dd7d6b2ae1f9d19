import { HttpRequest } from '@angular/common/http';

import { ChatMessage } from '@common/protocol/chat-records';

import { ChatPage } from '../../../testing/chat-page';

afterEach(() => vi.useRealTimers());

const body = [{ type: 'TextMessageBlock' as const, text: 'ok' }];

async function openPage() {
  const page = new ChatPage();
  await page.load({ chats: [{ id: 'c', name: 'c', type: 'Private', spaceId: 's', status: 'Active' }] });
  vi.useFakeTimers();
  return page;
}

/** A chat whose service stores messages but never answers the request. */
async function start() {
  const page = await openPage();
  const there: ChatMessage[] = [];
  const posts: unknown[] = [];
  /**
   * What happens after a post: the connection breaks, or the message arrives only after the request has timed
   * out.
   */
  const service = { isOnline: true, isSlow: false };

  const arrive = () => {
    const createdDateTime = `2026-01-01T00:00:0${posts.length}.000Z`;
    there.push({ id: createdDateTime, chatId: 'c', createdDateTime, body });
  };
  const settle = async () => {
    for (let second = 0; second < 10; second++) {
      await vi.advanceTimersByTimeAsync(1000);
      for (const request of page.http.match(({ url }: HttpRequest<unknown>) => url.endsWith('/messages'))) {
        const isPost = request.request.method === 'POST';
        if (isPost) {
          posts.push(request.request.body);
          service.isOnline = service.isSlow;
          if (!service.isSlow) {
            arrive();
          }
        }
        if (service.isOnline && !isPost) {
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
  return { service, posts, arrive, send };
}

it('sends a message that came back only once, when it had arrived after all', async () => {
  const { service, posts, send } = await start();
  expect(await send(false)).toBe('came back');
  service.isOnline = true;
  expect(await send(true)).toBe('sent');
  expect(posts).toHaveLength(1);

  // The same words, but written anew: they are a message of their own.
  await send(false);
  expect(posts).toHaveLength(2);
});

it('sends a message only once that arrived after it had come back', async () => {
  const { service, posts, arrive, send } = await start();
  service.isSlow = true;
  expect(await send(false)).toBe('came back');
  arrive();
  expect(await send(true)).toBe('sent');
  expect(posts).toHaveLength(1);

  // The message that arrived accounts for only one sending; the next one is lost.
  expect(await send(false)).toBe('came back');
  expect(posts).toHaveLength(2);
});

it('sends messages also where none can be read', async () => {
  const page = await openPage();
  const sent = page.store.postMessage({ chatId: 'c', message: { body } });
  for (const method of ['GET', 'POST']) {
    await vi.advanceTimersByTimeAsync(0);
    const request = page.http.expectOne(
      ({ url, method: asked }) => asked === method && url.endsWith('/messages'),
    );
    request.flush(null, method === 'GET' ? { status: 500, statusText: 'Failed' } : undefined);
  }
  await expect(sent).resolves.toBeUndefined();
});

it('leads whoever writes among old messages to the new one, unless they have gone on to another', async () => {
  const page = await openPage();
  const message = (id: number) => ({
    id: `${id}`,
    chatId: 'c',
    createdDateTime: `2026-01-01T00:${id}`,
    body,
  });
  const after = (id: number) => Array.from({ length: 24 }, (_, index) => message(id + index + 1));
  const jump = async (id: number) => {
    const jumped = page.store.loadPageForMessage('c', `${id}`);
    for (const request of page.http.match(({ url }) => url.includes(`/messages/${id}`))) {
      const part = request.request.url.split('/').at(-1);
      request.flush(part === 'next' ? after(id) : part === 'previous' ? [] : message(id));
    }
    await jumped;
    page.store.completeMessageJump('c');
  };
  const isList = (asked: string) => (request: HttpRequest<unknown>) =>
    request.method === asked && request.url.endsWith('/messages');
  for (const goesOn of [false, true]) {
    await jump(10);
    const sent = page.store.postMessage({ chatId: 'c', message: { body } });
    await vi.advanceTimersByTimeAsync(0);
    // Tells how to find the message again, should the connection break.
    page.http.expectOne(isList('GET')).flush([]);
    await vi.advanceTimersByTimeAsync(0);
    const post = page.http.expectOne(isList('POST'));
    if (goesOn) {
      await jump(20);
    }
    post.flush(null);
    await vi.advanceTimersByTimeAsync(0);
    const newest = page.http.match(isList('GET'));
    expect(newest).toHaveLength(goesOn ? 0 : 1);
    newest.forEach((request) => request.flush([]));
    await sent;
  }
});

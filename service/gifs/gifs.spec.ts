import { afterAll, beforeAll, expect, it } from 'vitest';

import { TestPerson } from '../chat/testing';
import { RunningService } from '../service';
import { startForTest } from '../testing';

let service: RunningService;
beforeAll(async () => {
  service = await startForTest();
});
afterAll(() => service.close());

interface Answer {
  readonly data: readonly {
    readonly title: string;
    readonly rating: string;
    readonly images: {
      readonly fixed_width: { readonly url: string };
      readonly downsized_small: { readonly mp4: string };
    };
  }[];
  readonly pagination: { readonly total_count: number };
}

async function ask(path: string): Promise<Answer> {
  const answer = await fetch(`${service.url}/giphy/v1/gifs/${path}&api_key=any`);
  return (await answer.json()) as Answer;
}

it('finds loops by what they are called and what they mean, page by page, up to a rating', async () => {
  const cats = await ask('search?q=cat&limit=3');
  expect(cats.data).toHaveLength(3);
  expect(cats.data.every(({ title }) => /\bcat\b/i.test(title))).toBe(true);
  const rest = await ask('search?q=cat&limit=50&offset=3');
  expect(rest.data).toHaveLength(cats.pagination.total_count - 3);
  expect((await ask('search?q=nothing-like-this')).data).toEqual([]);

  const tame = await ask('trending?rating=g&limit=50');
  const all = await ask('trending?rating=r&limit=50');
  expect(new Set(tame.data.map(({ rating }) => rating))).toEqual(new Set(['g']));
  expect(new Set(all.data.map(({ rating }) => rating)).size).toBe(4);
  expect((await fetch(`${service.url}/giphy/v1/gifs/trending`)).status).toBe(401);
});

it('has the files of all loops, and sends a part of a film when a player asks for it', async () => {
  const { data } = await ask('trending?limit=50');
  const files = data.flatMap(({ images }) => [images.fixed_width.url, images.downsized_small.mp4]);
  const answers = await Promise.all(files.map((file) => fetch(service.url + file)));
  expect(answers.filter(({ status }) => status !== 200)).toEqual([]);
  const part = await fetch(service.url + files[1], { headers: { Range: 'bytes=0-99' } });
  expect([part.status, part.headers.get('content-type')]).toEqual([206, 'video/mp4']);
});

it('lets people send GIFs from the GIF service only', async () => {
  const ann = await TestPerson.signIn(service, 'ann@northwind.example');
  const { id: space } = await ann.send('POST', 'spaces', { name: 'Fun' });
  const channel = await ann.makeChannel(space);
  const gif = {
    type: 'GiphyMessageBlock',
    slug: 'dancing-cat',
    src: '/giphy/media/dancing-cat.mp4',
    width: 240,
    height: 240,
  };
  const send = async (changes: object) =>
    (await ann.send('POST', `${channel}/messages`, { body: [{ ...gif, ...changes }] })).status;
  expect(await send({})).toBe(204);
  expect(await send({ src: 'https://elsewhere.example/tracker.mp4' })).toBe(400);
  expect(await send({ height: 1_000_000 })).toBe(400);
  expect(await send({ width: '240' })).toBe(400);
});

import Fastify, { FastifyReply } from 'fastify';
import { Readable } from 'node:stream';
import { gunzipSync, zstdDecompressSync } from 'node:zlib';
import { afterAll, beforeAll, expect, it } from 'vitest';

import { setUpCompression } from './compression';

const TEXT = JSON.stringify('Zoë is here. '.repeat(1000));
const app = Fastify();

beforeAll(() => {
  setUpCompression(app);
  const answer = (path: string, send: (reply: FastifyReply) => unknown) =>
    app.get(path, (_request, reply) => send(reply));
  answer('/json', (reply) => reply.type('application/json').send(TEXT));
  answer('/script.js', (reply) => reply.type('text/javascript').send(Readable.from([TEXT])));
  answer('/small', (reply) => reply.send({ id: 1 }));
  answer('/picture', (reply) => reply.type('image/webp').send(Buffer.from(TEXT)));
  answer('/events', (reply) => reply.type('text/event-stream').send(Readable.from([TEXT])));
  answer('/upload.txt', (reply) =>
    reply
      .type('text/plain')
      .header('Content-Disposition', 'attachment')
      .send(Readable.from([TEXT])),
  );
});
afterAll(() => app.close());

const get = (url: string, accepted: string) => app.inject({ url, headers: { 'accept-encoding': accepted } });

it.each(['/json', '/script.js'])('sends %s as each client can read it', async (url) => {
  const [best, old, plain] = await Promise.all(
    ['gzip, br, zstd', 'gzip, deflate', ''].map((name) => get(url, name)),
  );
  expect(best && zstdDecompressSync(best.rawPayload).toString()).toBe(TEXT);
  expect(old && gunzipSync(old.rawPayload).toString()).toBe(TEXT);
  expect(plain?.body).toBe(TEXT);
  expect(best?.rawPayload.length).toBeLessThan(200);
});

it.each(['/small', '/picture', '/events', '/upload.txt'])('leaves %s as it is', async (url) => {
  expect((await get(url, 'gzip, zstd')).headers['content-encoding']).toBeUndefined();
});

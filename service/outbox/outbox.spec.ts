import { request } from 'node:http';
import { afterAll, beforeAll, expect, it } from 'vitest';

import { RunningService } from '../service';
import { startForTest } from '../testing';

let service: RunningService;
beforeAll(async () => {
  service = await startForTest();
});
afterAll(() => service.close());

const read = (path: string, headers: Record<string, string>) =>
  new Promise<number | undefined>((resolve, reject) =>
    request(`${service.url}${path}`, { headers }, (response) => resolve(response.resume().statusCode))
      .on('error', reject)
      .end(),
  );

it.each<[string, Record<string, string>, number]>([
  ['at this machine', { host: 'localhost:7400' }, 200],
  ['by its address', { host: '127.0.0.1' }, 200],
  ['by its longer address', { host: '[::1]:7400' }, 200],
  ['by a name that leads here', { host: 'evil.example' }, 403],
  ['by a name that looks like this machine', { host: '127.0.0.1.evil.example' }, 403],
  ['through a proxy', { host: 'localhost', 'x-forwarded-for': '203.0.113.7' }, 403],
  ['through a modern proxy', { host: 'localhost', forwarded: 'for=203.0.113.7' }, 403],
])('is open %s or not', async (_how, headers, status) => {
  expect([await read('/outbox', headers), await read('/outbox.json', headers)]).toEqual([status, status]);
});

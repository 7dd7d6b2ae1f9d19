import { createServer } from 'node:http';
import { AddressInfo } from 'node:net';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';

import { Outside, leadsInwards } from './outside';

const BIG = 'x'.repeat(70_000);

let port = 0;
const asked: string[] = [];
const server = createServer((request, response) => {
  asked.push(request.url ?? '');
  if (request.url === '/moved') {
    response.writeHead(302, { Location: '/elsewhere' });
  }
  response.end(request.url === '/big' ? BIG : 'hello');
});
beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, resolve));
  port = (server.address() as AddressInfo).port;
});
afterAll(() => server.close());

describe('Outside', () => {
  it.each([
    '127.0.0.1',
    '0.0.0.0',
    '10.1.2.3',
    '172.31.0.1',
    '192.168.1.1',
    '169.254.169.254',
    '239.1.1.1',
    '::',
    '::1',
    '::ffff:127.0.0.1',
    '64:ff9b::10.0.0.1',
    'fd00::1',
    'fe80::1',
    'ff02::1',
  ])('knows that %s is no address of the internet', (address) => {
    expect(leadsInwards(address)).toBe(true);
  });

  it.each(['93.184.216.34', '172.32.0.1', '2606:4700::1111', '64:ff9b::5db8:d822'])(
    'lets %s pass',
    (address) => {
      expect(leadsInwards(address)).toBe(false);
    },
  );

  it('reaches nothing on this machine, by number or by name', async () => {
    const hosts = ['127.0.0.1', '2130706433', '0.0.0.0', '[::1]', '[::ffff:127.0.0.1]', 'localhost'];
    for (const host of hosts) {
      await expect(new Outside().post(`http://${host}:${port}/`, '{}', {})).rejects.toThrow('internet');
    }
    expect(asked).toEqual([]);
  });

  it('follows no redirect and reads no endless answer', async () => {
    const outside = new Outside(true);
    expect(await outside.post(`http://localhost:${port}/moved`, '{}', {})).toMatchObject({ status: 302 });
    await expect(outside.post(`http://localhost:${port}/big`, '{}', {})).rejects.toThrow('too long');
    expect(asked).toEqual(['/moved', '/big']);
  });
});

import { expect, it } from 'vitest';

import { readIceServers } from './ice-servers';

const STUN = { urls: 'stun:stun.example' };
const TURN = { urls: ['turns:[::1]:443?transport=tcp'], username: 'halvio', credential: 's3cret' };

it('reads the servers that help browsers to find each other', () => {
  expect(readIceServers(JSON.stringify([STUN, TURN]))).toEqual([STUN, TURN]);
  expect(readIceServers('')).toEqual([]);
});

it.each([
  JSON.stringify(TURN),
  'stun:stun.example',
  '"stun:stun.example"',
  '["stun:stun.example"]',
  '[{}]',
  '[{"urls":[]}]',
  '[{"urls":"stun.example"}]',
  '[{"urls":"stun://stun.example"}]',
  '[{"urls":"turn:turn.example","username":"halvio"}]',
])('refuses %s without repeating it', (setting) => {
  expect(() => readIceServers(setting)).toThrow(/^HALVIO_ICE_SERVERS is no list of servers(?!.*s3cret)/);
});

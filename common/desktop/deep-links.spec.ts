import { describe, expect, it } from 'vitest';

import { buildProtocolCallUrl, parseCallRoomJoinUrl, parseDeepLink } from './deep-links';

describe('deep links', () => {
  it.each([
    ['halvio://call/abc_D-9', { kind: 'Call', roomId: 'abc_D-9' }],
    ['halvio://call/abc_D-9/', { kind: 'Call', roomId: 'abc_D-9' }],
    ['halvio://call/a%2Fb', undefined],
    ['halvio://call/abc/def', undefined],
    ['halvio://call/', undefined],
    ['halvio://call/%E0%A4%A', undefined],
    ['halvio://authenticate?x=1?2', { kind: 'Authenticate', query: 'x=1?2' }],
    ['halvio://authenticate/more?x=1', { kind: 'Authenticate', query: 'x=1' }],
    ['halvio://authenticate?', undefined],
    ['halvio://settings?x=1', undefined],
    ['HALVIO://call/abc', undefined],
    ['other://call/abc', undefined],
  ])('reads %s', (url, link) => expect(parseDeepLink(url, 'halvio')).toEqual(link));

  it.each([
    ['https://chat.example.com/s/call/abc', 'abc'],
    ['https://chat.example.com/pr/12/app/call/abc/?from=mail', 'abc'],
    ['http://localhost:4200/call/abc', 'abc'],
    ['https://chat.example.com/calls/abc', undefined],
    ['https://chat.example.com/call/a b', undefined],
    ['https://chat.example.com/call', undefined],
    ['ftp://chat.example.com/call/abc', undefined],
    ['/call/abc', undefined],
  ])('finds the room of %s', (url, roomId) => expect(parseCallRoomJoinUrl(url)).toBe(roomId));

  it('writes a link that it reads again', () => {
    expect(parseDeepLink(buildProtocolCallUrl('halvio', 'a-b_1'), 'halvio')).toEqual({
      kind: 'Call',
      roomId: 'a-b_1',
    });
  });
});

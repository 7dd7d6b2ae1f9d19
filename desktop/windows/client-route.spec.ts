import { expect, it } from 'vitest';

import { routeOf } from './client-route';

const PACKAGED = 'file:///opt/halvio/halvio-ui/index.html';
const ON_WINDOWS = 'file:///c:/Program%20Files/halvio/halvio-ui/index.html';
const SERVED = 'http://localhost:9000/';

it.each([
  [PACKAGED, `${PACKAGED}#/calls/1?a=b`, '/calls/1?a=b'],
  [PACKAGED, PACKAGED, '/'],
  [PACKAGED, 'file:///home/me/calls/evil.html', undefined],
  [PACKAGED, 'file:///home/me/evil.html#/calls/1', undefined],
  [PACKAGED, 'file://server/opt/halvio/halvio-ui/index.html#/calls/1', undefined],
  [ON_WINDOWS, `${ON_WINDOWS.replace('c:', 'C:')}#/calls/1`, '/calls/1'],
  [ON_WINDOWS, ON_WINDOWS.replace('c:', 'D:'), undefined],
  [SERVED, 'http://localhost:9000/calls/1', '/calls/1'],
  [SERVED, 'http://localhost:9000/#/calls/1', '/calls/1'],
  [SERVED, 'http://localhost:9000/files/1#/calls/1', '/files/1'],
  [SERVED, 'http://localhost:9001/calls/1', undefined],
  [SERVED, 'https://example.com/calls/1', undefined],
  [SERVED, 'calls/1', undefined],
])('in the client at %s, %s has the route %s', (client, address, route) =>
  expect(routeOf(address, client)).toBe(route),
);

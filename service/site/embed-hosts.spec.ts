import { expect, it } from 'vitest';

import { readEmbedHosts } from './embed-hosts';
import { safetyHeaders } from './safety-headers';

const SITES = ['https://intranet.example', 'http://localhost:7410'];

it('reads the sites that may embed the client', () => {
  expect(readEmbedHosts(' https://Intranet.example/ , http://localhost:7410,')).toEqual(SITES);
  expect(readEmbedHosts('')).toEqual([]);
});

it.each([
  'https://a.example; script-src *',
  'https://a.example;x',
  'https://*.example',
  'https://a.example/page',
  'https://ann@a.example',
  'javascript:alert(1)',
  'a.example',
  '*',
  "'self'",
])('refuses %s and names it', (entry) => {
  expect(() => readEmbedHosts(`https://b.example,${entry}`)).toThrow(`"${entry}"`);
});

it.each([
  ['/embed', true],
  ['/embed?x=1', true],
  ['/embed/full/7', true],
  ['/s/embed/channels', true],
  ['/embedded', false],
  ['/login?next_route=/embed/full', false],
  ['/%65mbed/full', false],
  ['/', false],
])('lets those sites show %s in a frame: %s', (path, isAllowed) => {
  const headers = safetyHeaders(path, SITES);
  expect(headers['Content-Security-Policy']?.includes(`; frame-ancestors ${SITES.join(' ')}`)).toBe(
    isAllowed,
  );
  expect(headers['X-Frame-Options']).toBe(isAllowed ? undefined : 'sameorigin');
});

it.each([
  ['/login?is_embed_popup=true&embed_channel_id=7', true],
  ['/v1/public/sso/start?login_redirect_url=http%3A%2F%2Fa%2Fb%3Fis_embed_popup%3Dtrue', true],
  ['/v1/public/sso/callback/7?code=1&state=2', true],
  ['/login?is_embed_popup=false', false],
  ['/login', false],
])('leaves the pop-up of an embed its opener at %s: %s', (url, isLeft) => {
  expect('Cross-Origin-Opener-Policy' in safetyHeaders(url, SITES)).toBe(!isLeft);
  expect(safetyHeaders(url, SITES)['X-Frame-Options']).toBe('sameorigin');
});

it('reads the longest address at once', () => {
  // Anything that begins anew at each sign takes hours here.
  expect(safetyHeaders(`/?${'&'.repeat(1_000_000)}`, SITES)).toHaveProperty('Cross-Origin-Opener-Policy');
});

import { Location } from '@angular/common';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DefaultUrlSerializer, Router } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { WindowToken } from '@client/core/environment/window-token';
import { LoggerService } from '@client/core/logging/logger.service';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';
import { ThemeService } from '@client/ui-kit/theme/theme.service';

import { EmbedAuthService } from './embed-auth.service';

const SITE = 'https://intranet.example';
const STORED = { 'halvio-ui-stytch_token': 'token', 'halvio-ui-stytch_refresh_token': 'refresh' };

/** A frame at `address` whose site the test plays. `log` has all that happens in it, in order. */
function start(address = '/embed/full') {
  const log: unknown[] = [];
  const host = { postMessage: (message: object, origin: string) => log.push([origin, message]) };
  const page = Object.assign(new EventTarget(), { parent: host });
  const sessionToken = signal<string | undefined>(undefined);
  const hasTriedToAuthenticate = signal(false);
  const handover = vi.fn(async (token: string, refreshToken?: string) => {
    log.push(['tokens', token, refreshToken]);
    sessionToken.set(token);
    return true;
  });
  const setHostOrigin = vi.spyOn(BrowserStorageService, 'setHostOrigin').mockReturnValue();
  const warn = vi.fn();
  const navigate = (url: string) => {
    log.push(url);
    address = url;
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: WindowToken, useValue: page },
      { provide: LoggerService, useValue: { warn, error: warn } },
      { provide: AuthFacade, useValue: { clearEmbedAuthError: vi.fn() } },
      { provide: ThemeService, useValue: { setTheme: (theme: string) => log.push(theme) } },
      { provide: Location, useValue: { path: () => address } },
      {
        provide: Router,
        useValue: {
          parseUrl: (url: string) => new DefaultUrlSerializer().parse(url),
          navigateByUrl: async (url: string) => navigate(url),
          navigate: async ([path]: string[], { queryParams }: { queryParams: Record<string, string> }) =>
            navigate(`${path}?${new URLSearchParams(queryParams)}`),
        },
      },
      {
        provide: StytchAuthService,
        useValue: {
          sessionToken,
          hasTriedToAuthenticate,
          mfaConfig: signal(undefined),
          initializeRefreshLoop: vi.fn(),
          setExternalToken: handover,
        },
      },
    ],
  });
  const embed = TestBed.inject(EmbedAuthService);
  embed.init();
  return {
    embed,
    log,
    warn,
    handover,
    setHostOrigin,
    sessionToken,
    hasTriedToAuthenticate,
    say: (data: object, origin = SITE, source: unknown = host) =>
      page.dispatchEvent(Object.assign(new Event('message'), { data, origin, source })),
    settled: () => vi.waitFor(() => expect(embed.isHostHandshakeComplete()).toBe(true)),
  };
}

afterEach(() => {
  vi.restoreAllMocks();
  for (const key of Object.keys(STORED)) {
    BrowserStorageService.removeLocalStorageItem(key.replace('halvio-ui-', ''));
  }
});

/** Outside of an embed the storage service reads the browser's storage and not what the site has given. */
const keep = () =>
  vi.spyOn(BrowserStorageService, 'hydrateFromHost').mockImplementation((values) => {
    for (const [key, value] of Object.entries(values)) {
      localStorage.setItem(key, value);
    }
  });

it('takes over theme, sign-in and channel of its site, in this order and once', async () => {
  keep();
  const { embed, log, say, settled, setHostOrigin } = start();
  expect(log.splice(0)).toEqual([['*', { type: 'halvio:ready', version: '1.0.0' }]]);
  const message = { type: 'halvio:initialize', theme: 'moonshine', channelId: 'a/b', embedMode: 'launcher' };
  say({ ...message, storage: STORED });
  say({ ...message, theme: 'sunshine' });
  await settled();
  expect(log).toEqual(['moonshine', ['tokens', 'token', 'refresh'], '/embed/full/a%2Fb']);
  expect(setHostOrigin.mock.calls).toEqual([[SITE]]);
  expect(embed.token()).toBe('token');
});

it('listens to its site only', () => {
  const { log, say, warn } = start();
  log.length = 0;
  say({ type: 'halvio:set-theme', theme: 'of another frame' }, SITE, {});
  say({ type: 'halvio:initialize' });
  say({ type: 'halvio:set-theme', theme: 'of another site' }, 'https://evil.example');
  say({ type: 'halvio:set-auth-token' });
  say({ type: 'of another script' });
  say({ type: 'halvio:set-theme', theme: 'jay-dark' });
  expect(log).toEqual(['jay-dark']);
  expect(warn.mock.calls).toEqual([
    ['[EmbedBroadcastChannel] Rejected message from unauthorized origin:', 'https://evil.example'],
    ['[EmbedBroadcastChannel] Unknown event type:', 'halvio:set-auth-token'],
  ]);
});

it.each([
  ['/embed/full', '/embed/full/7'],
  ['/embed/full/6/members', '/embed/full/7'],
  ['/embed/channel/full', '/embed/channel/7'],
  ['/embed/channels', '/embed/channel/7'],
  ['/embed/auth-error?returnUrl=%2Fembed%2Ffull%2F6', '/embed/auth-error?returnUrl=%2Fembed%2Ffull%2F7'],
  [
    '/embed/auth-error?returnUrl=%2Fembed%2Fauth-error%3FreturnUrl%3D%252Fembed%252Ffull%252F6',
    '/embed/auth-error?returnUrl=%2Fembed%2Ffull%2F7',
  ],
  ['/embed/auth-error?returnUrl=%2Flogin', '/embed/auth-error?returnUrl=%2Fembed%2Fchannel%2F7'],
])('from %s leads to the channel of its site at %s', async (address, expected) => {
  const { log, say } = start(address);
  say({ type: 'halvio:navigate-to-channel', channelId: '7' });
  await vi.waitFor(() => expect(log.at(-1)).toBe(expected));
});

it('tells its site when the handed-over sign-in is refused, and ends the handshake', async () => {
  keep();
  const { embed, log, say, settled, handover } = start();
  handover.mockResolvedValue(false);
  say({ type: 'halvio:initialize', storage: STORED });
  await settled();
  expect(embed.token()).toBeUndefined();
  expect(log.at(-1)).toEqual([SITE, { type: 'halvio:auth-required', reason: 'invalid' }]);
});

it('waits for the connection instead of asking for a new sign-in', async () => {
  keep();
  const { embed, say, settled, handover, sessionToken, hasTriedToAuthenticate } = start();
  handover.mockImplementation(async (token) => {
    sessionToken.set(token);
    return false;
  });
  say({ type: 'halvio:initialize', storage: STORED });
  await vi.waitFor(() => expect(handover).toHaveBeenCalled());
  expect(embed.isHostHandshakeComplete()).toBe(false);
  hasTriedToAuthenticate.set(true);
  TestBed.tick();
  await settled();
  expect(embed.token()).toBe('token');
});

import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';

import { LoggerService } from '../logging/logger.service';
import { Permission } from '../records/permission';
import { BrowserWindowService } from '../window/browser-window.service';
import { AuthFacade } from './auth.facade';
import { isUserAuthenticated } from './is-user-authenticated.guard';
import { userHasPermission } from './user-has-permission.guard';

async function open(
  url: string,
  { online = true, tried = true, rights }: { online?: boolean; tried?: boolean; rights?: Permission[] },
) {
  vi.useFakeTimers();
  const permissions = signal<Permission[] | undefined>(undefined);
  TestBed.configureTestingModule({
    providers: [
      { provide: LoggerService, useValue: { error: () => undefined } },
      { provide: BrowserWindowService, useValue: { isOnline: signal(online) } },
      {
        provide: AuthFacade,
        useValue: {
          permissions,
          isAuthenticated: () => Boolean(permissions()?.length),
          hasTriedToRefreshToken: signal(tried),
          hasPermission: (wanted: Permission) => () => permissions()?.includes(wanted),
        },
      },
      provideRouter([
        {
          path: 'channels',
          canActivate: [isUserAuthenticated, userHasPermission],
          data: { permissions: [Permission.ReadMyInternalChats] },
          children: [],
        },
        { path: '**', children: [] },
      ]),
    ],
  });
  const arrived = RouterTestingHarness.create(url).then(() => TestBed.inject(Router).url);
  await vi.advanceTimersByTimeAsync(1000);
  permissions.set(rights);
  await vi.advanceTimersByTimeAsync(4000);
  return arrived;
}

afterEach(() => {
  vi.useRealTimers();
});

describe('the signed-in area', () => {
  it.each([
    [
      'opens once the session is back',
      { tried: false, rights: [Permission.ReadMyInternalChats] },
      '/channels',
    ],
    ['sends others to sign in, and back', {}, '/login?next_route=%2Fchannels'],
    ['gives up on a session after 5 s', { tried: false }, '/login?next_route=%2Fchannels'],
    ['waits for the network elsewhere', { online: false }, '/offline?fromUrl=%2Fchannels'],
    ['stays closed without the right', { tried: false, rights: [Permission.CreateChannel] }, '/not-allowed'],
  ])('%s', async (_, situation, url) => {
    await expect(open('/channels', situation)).resolves.toBe(url);
  });
});

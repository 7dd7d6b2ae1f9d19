import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';

import { Permission } from '@common/protocol/permission';

import { LoggerService } from '../logging/logger.service';
import { BrowserWindowService } from '../window/browser-window.service';
import { AuthFacade } from './auth.facade';
import { isUserAuthenticated } from './is-user-authenticated.guard';
import { userHasPermission } from './user-has-permission.guard';

async function open(
  url: string,
  {
    online = true,
    answersAfterMs = 0,
    rights,
    areUnknown = false,
  }: { online?: boolean; answersAfterMs?: number; rights?: Permission[]; areUnknown?: boolean },
) {
  vi.useFakeTimers();
  const permissions = signal<Permission[] | undefined>(undefined);
  const isResuming = signal(true);
  TestBed.configureTestingModule({
    providers: [
      { provide: LoggerService, useValue: { error: () => undefined } },
      { provide: BrowserWindowService, useValue: { isOnline: signal(online) } },
      {
        provide: AuthFacade,
        useValue: {
          permissions,
          isAuthenticated: () => permissions() !== undefined,
          isResuming,
          hasUnknownRights: () => areUnknown,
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
  await vi.advanceTimersByTimeAsync(answersAfterMs);
  permissions.set(rights);
  isResuming.set(false);
  await vi.advanceTimersByTimeAsync(5000);
  return arrived;
}

afterEach(() => {
  vi.useRealTimers();
});

describe('the signed-in area', () => {
  it.each([
    ['opens at once to whoever is signed in', { rights: [Permission.ReadMyInternalChats] }, '/channels'],
    [
      'waits for a stored session as long as its answer takes',
      { answersAfterMs: 60_000, rights: [Permission.ReadMyInternalChats] },
      '/channels',
    ],
    ['sends others to sign in, and back', {}, '/login?next_route=%2Fchannels'],
    ['waits for the network elsewhere', { online: false }, '/offline?fromUrl=%2Fchannels'],
    ['stays closed without the right', { rights: [Permission.CreateChannel] }, '/not-allowed'],
    ['stays closed without any right', { rights: [] }, '/not-allowed'],
    ['offers another try where the rights can’t be had', { areUnknown: true }, '/auth-error'],
  ])('%s', async (_, situation, url) => {
    await expect(open('/channels', situation)).resolves.toBe(url);
  });
});

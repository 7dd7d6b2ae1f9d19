import { Location } from '@angular/common';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';

import { isCallPage, pageRoute } from './page-route';
import { RouterStore } from './router.store';

it('RouterStore merges what all active routes say, the inner ones winning', async () => {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        {
          path: 'channels/:channelId/:id',
          data: { redirectOnLogin: false, isEmbedded: true },
          children: [{ path: 'threads/:id', data: { redirectOnLogin: true }, children: [] }],
        },
        { path: 'closed', canActivate: [() => false], children: [] },
      ]),
    ],
  });
  const { state } = TestBed.inject(RouterStore);
  const router = TestBed.inject(Router);
  await router.navigateByUrl('/channels/7/8/threads/9?jumpToMessageId=5');
  const there = {
    url: '/channels/7/8/threads/9?jumpToMessageId=5',
    params: { channelId: '7', id: '9' },
    queryParams: { jumpToMessageId: '5' },
    data: { redirectOnLogin: true, isEmbedded: true },
  };
  expect(state()).toEqual(there);
  await router.navigateByUrl('/closed');
  expect(state()).toEqual(there);
});

it.each([
  ['/calls/7?x=1', true],
  ['/channels/7?next=/calls/7', false],
  ['/call/7', false],
])('%s is a call page: %s', (path, expected) => {
  expect(isCallPage(pageRoute({ path: () => path } as Location))).toBe(expected);
});

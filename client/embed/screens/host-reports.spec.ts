import { createEnvironmentInjector, EnvironmentInjector, runInInjectionContext, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { AuthFacade } from '@client/core/auth/auth.facade';

import { EmbedBroadcastChannel } from '../embed-broadcast-channel';
import { channelReporter, reportUnreadCounts } from './host-reports';

function start() {
  const posted: object[] = [];
  const sessionToken = signal<string | undefined>('token');
  const data = {
    unreadMessagesCount: signal(0),
    unreadMentionsCount: signal(0),
    channelMap: signal(
      new Map([
        ['c', { name: 'Kitchen', spaceId: 's' }],
        ['d', { name: '', spaceId: null }],
      ]),
    ),
    spaceMap: signal(new Map([['s', { id: 's', name: 'House' }]])),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: HalvioDataState, useValue: data },
      { provide: AuthFacade, useValue: { sessionToken, embedAuthError: signal(false) } },
      { provide: EmbedBroadcastChannel, useValue: { postToHost: (message: object) => posted.push(message) } },
    ],
  });
  const open = () => createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
  return { data, posted, sessionToken, open };
}

it('tells the site what is unread: at once, after each change, and nothing more once the session is over', () => {
  const { data, posted, sessionToken, open } = start();
  const screen = open();
  const counts = () => posted.splice(0).map((message) => Object.values(message).slice(1));
  runInInjectionContext(screen, reportUnreadCounts);
  TestBed.tick();
  expect(counts()).toEqual([[0, 0]]);
  data.unreadMessagesCount.set(3);
  data.unreadMentionsCount.set(1);
  TestBed.tick();
  data.unreadMentionsCount.set(1);
  TestBed.tick();
  expect(counts()).toEqual([[3, 1]]);

  // The site leads from the list to a single channel, and later the person signs out.
  screen.destroy();
  expect(counts()).toEqual([]);
  const latter = open();
  runInInjectionContext(latter, reportUnreadCounts);
  sessionToken.set(undefined);
  latter.destroy();
  expect(counts()).toEqual([[0, 0]]);
});

it('names the chosen channel and its space, as far as they are known', () => {
  const { posted, open } = start();
  const report = runInInjectionContext(open(), channelReporter);
  ['c', 'd', 'unknown'].forEach(report);
  const type = 'halvio:channel-selected';
  expect(posted).toEqual([
    { type, channelId: 'c', channelName: 'Kitchen', spaceId: 's', spaceName: 'House' },
    { type, channelId: 'd', channelName: 'd' },
    { type, channelId: 'unknown', channelName: 'unknown' },
  ]);
});

/*
 * Checks the addresses that ChatAddresses makes for a thread, the start and an id with a slash,
 * with and without a `chatRoot` in the route data.
 */
import { TestBed } from '@angular/core/testing';
import { signalState } from '@ngrx/signals';

import { RouterStore } from '@client/core/router-state/router.store';

import { ChatAddresses } from './chat-addresses';

describe('addresses of chats', () => {
  const thread = { id: 't', type: 'Thread', parentChannelId: 'c' } as const;

  it.each([
    [{}, ['/', 'c', 'threads', 't'], ['/'], '/a%2Fb'],
    [{ chatRoot: '/embed/full' }, ['/embed/full', 'c', 'threads', 't'], ['/embed/full'], '/embed/full/a%2Fb'],
  ])('lie where the page shows its chats: %o', (data, ofThread, start, path) => {
    TestBed.configureTestingModule({
      providers: [{ provide: RouterStore, useValue: { state: signalState({ data }) } }],
    });
    const addresses = TestBed.inject(ChatAddresses);
    expect(addresses.routeOf(thread)).toEqual(ofThread);
    expect(addresses.route()).toEqual(start);
    // The slash becomes %2F, so the id stays a single segment.
    expect(addresses.path('a/b')).toBe(path);
  });
});

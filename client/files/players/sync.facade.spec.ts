/*
 * Walks one key through claims, a waiting player and releases, and checks who owns it and which
 * playback is stored.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { BrowserWindowService } from '@client/core/window/browser-window.service';

import { SyncFacade } from './sync.facade';

it('hands a film back to the player before, and stops it when there is none', () => {
  TestBed.configureTestingModule({
    providers: [{ provide: BrowserWindowService, useValue: { isOnline: signal(true) } }],
  });
  const sync = TestBed.inject(SyncFacade);
  const owner = sync.getActiveInstance('film');
  sync.claimActive('film', 'in the message');
  sync.patchPlayback('film', { isPlaying: true, currentTime: 12 });
  sync.claimActive('film', 'full size');
  expect(owner()).toBe('full size');

  // Goes to the front of the list, so the order is now thread, message, full size.
  sync.joinWaiting('film', 'in a thread');
  expect(owner()).toBe('full size');

  sync.releaseActive('film', 'full size');
  expect(owner()).toBe('in the message');
  expect(sync.getState('film')()).toMatchObject({ isPlaying: true, currentTime: 12 });

  // The waiting player leaves first, so that the next release empties the list and the playback is
  // stored as paused at 12.
  sync.releaseActive('film', 'in a thread');
  sync.releaseActive('film', 'in the message');
  expect(owner()).toBeNull();
  expect(sync.getState('film')()).toMatchObject({ isPlaying: false, currentTime: 12 });
});

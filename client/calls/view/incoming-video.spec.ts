/*
 * Checks which picture sizes are wanted for a page of tiles, and when the call is asked for them.
 * The second part replaces the call by one that writes its requests to a list, and moves a fake
 * clock past the delays.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';

import { fakeParticipant } from '../testing/fake-call';
import { assignTiles } from '../tiles/tiles-page';
import { determineTilesPerPage } from './grid-fit';
import { IncomingVideoCap, followIncomingVideo, incomingVideoCap } from './incoming-video';

describe('incomingVideoCap', () => {
  // Out of order on purpose: the expected ids are sorted, and the local participant isn't among
  // them.
  const people = ['me', 'b', 'a'].map((name) => fakeParticipant(name, { isLocalParticipant: name === 'me' }));

  it.each([
    ['two others in big tiles', 3, 1400, { width: 640, height: 360, sessionIds: ['a-session', 'b-session'] }],
    ['two others in small tiles', 3, 700, undefined],
    ['one other', 2, 1400, undefined],
  ])('of %s', (_, count, side, cap) => {
    // Three tiles in 1400 × 1400 make a 2 × 2 grid of 694 × 694, which is capped to 640 × 360. In
    // 700 × 700 they are 344 × 344, small enough without a cap.
    const fit = determineTilesPerPage(side, side, count);
    const candidates = { participants: people.slice(0, count), screenSharers: [], speakerOrder: {} };
    expect(incomingVideoCap(fit, assignTiles(candidates, fit.capacity))).toEqual(cap);
  });
});

describe('followIncomingVideo', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    TestBed.configureTestingModule({
      providers: [{ provide: ElectronServiceBus, useValue: { isElectronApp: false } }],
    });
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('asks for sizes once they have settled, and for nothing while nobody sees the window', () => {
    const requests: string[] = [];
    const call = signal({
      setIncomingVideoEnabled: (isOn: boolean) => requests.push(isOn ? 'on' : 'off'),
      setPreferredIncomingVideoDimensions: (size?: { width: number }) => requests.push(`${size?.width}`),
    });
    const cap = signal<IncomingVideoCap | undefined>(undefined);
    TestBed.runInInjectionContext(() => followIncomingVideo(call, cap));
    // The first tick lets effects start their timers, the second runs the effects that those
    // timers set off. Splicing empties the list, so each pass returns just its own requests.
    const pass = (ms: number) => {
      TestBed.tick();
      vi.advanceTimersByTime(ms);
      TestBed.tick();
      return requests.splice(0).join(' ');
    };
    const show = (isShown: boolean) => {
      vi.spyOn(document, 'hidden', 'get').mockReturnValue(!isShown);
      document.dispatchEvent(new Event('visibilitychange'));
    };

    expect(pass(0)).toBe('on');
    cap.set({ width: 500, height: 300, sessionIds: ['a', 'b'] });
    // The size of 500 is replaced after 200 of its 300 ms, so it never reaches the call.
    expect(pass(200)).toBe('');
    cap.set({ width: 640, height: 360, sessionIds: ['a', 'b'] });
    expect(pass(300)).toBe('on 640');

    show(false);
    expect(pass(2000)).toBe('');
    show(true);
    // Being shown again cancels the countdown: the 2000 ms spent hidden don't count towards the
    // next 3000.
    expect(pass(3000)).toBe('');
    show(false);
    expect(pass(3000)).toBe('off');
    show(true);
    expect(pass(0)).toBe('on 640');
  });
});

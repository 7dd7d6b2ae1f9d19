/*
 * Drives the notices as the running call does, through events on the bus, and reads back the text
 * of each notice on show. Time is faked, so the tests decide when an entry runs out.
 */
import { TestBed } from '@angular/core/testing';

import { ServiceBus } from '@client/core/bus/service-bus';

import { fakeParticipant } from '../../testing/fake-call';
import { CallNoticesComponent } from './call-notices.component';
import { CallPresenceComponent } from './call-presence.component';
import { CallRaisedHandComponent } from './call-raised-hand.component';

const PEOPLE = ['Ann', 'Ben', 'Mara'];

describe('CallNoticesComponent', () => {
  beforeEach(() => {
    // The fake clock has to be in place before a component is created and entries are added, or
    // their timers would run in real time.
    vi.useFakeTimers();
    // The texts alone: fading from one to the next needs a page that is drawn.
    TestBed.overrideComponent(CallPresenceComponent, { set: { imports: [], template: '{{ text() }}' } });
    TestBed.overrideComponent(CallRaisedHandComponent, { set: { imports: [], template: '{{ text() }}' } });
  });
  afterEach(() => vi.useRealTimers());

  const setUp = () => {
    const bus = TestBed.inject(ServiceBus);
    const fixture = TestBed.createComponent(CallNoticesComponent);
    fixture.componentRef.setInput(
      'participants',
      PEOPLE.map((name) => fakeParticipant(name)),
    );
    return {
      pass: (ms: number) => vi.advanceTimersByTime(ms),
      // The lower-cased name is the user id throughout, so that a raised hand can be matched with
      // a participant.
      change: (kind: 'Joined' | 'Left', name: string) =>
        bus.publish('ReceivePresenceChange', { userId: name.toLowerCase(), name, kind }),
      raise: (userId: string) =>
        bus.publish('ReceiveRaiseHand', { id: userId, userId, emojiCode: ':raised_hand:' }),
      lower: (userId: string) => bus.publish('ReceiveLowerHand', userId),
      notices: () => {
        // Events only change signals; the tick renders them, without which the old notices would
        // be read.
        TestBed.tick();
        const element = fixture.nativeElement as HTMLElement;
        return [...element.children].map(({ textContent }) => textContent.trim());
      },
    };
  };

  it('names who came last, each for 15 seconds', () => {
    const { change, notices, pass } = setUp();
    // The three join at 0, 2 and 4 seconds and the loop ends at 6. Nine seconds later it is 15 and
    // the first runs out; the others follow at 17 and 19.
    for (const name of PEOPLE) {
      change('Joined', name);
      pass(2000);
    }
    expect(notices()).toEqual(['Mara and 2 others have joined the call']);
    pass(9000);
    expect(notices()).toEqual(['Mara and 1 other have joined the call']);
    pass(2000);
    expect(notices()).toEqual(['Mara has joined the call']);
    pass(2000);
    expect(notices()).toEqual([]);
  });

  it('forgets that somebody has left once they are back, and takes the hand of whoever leaves', () => {
    const { change, notices, raise } = setUp();
    // The hand goes up before the person leaves, so a hand that stayed would appear as a second
    // notice.
    raise('ben');
    change('Left', 'Ben');
    expect(notices()).toEqual(['Ben has left the call']);
    change('Joined', 'Ben');
    expect(notices()).toEqual(['Ben has joined the call']);
  });

  it('names the hand that has been up longest', () => {
    const { lower, notices, raise } = setUp();
    // Raising a hand again moves it to the end, which leaves Ben first. The last id belongs to no
    // participant and therefore shows as Unknown.
    ['ann', 'ben', 'ann', 'stranger'].forEach(raise);
    expect(notices()).toEqual(['Ben +2 more']);
    lower('ben');
    lower('ann');
    expect(notices()).toEqual(['Unknown']);
  });
});

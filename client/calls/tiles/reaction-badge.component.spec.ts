/*
 * Checks which emoji the badge shows, for how long, and how often it tells the call to forget a
 * reaction. Each test sends reactions through the participant input, moves a fake clock and reads
 * the text of the badge. Lowering a hand is tried both ways, through the service bus and as a
 * reaction.
 */
import { TestBed } from '@angular/core/testing';

import { ServiceBus } from '@client/core/bus/service-bus';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { CallReaction } from '@common/calls/call-relay';

import { fakeParticipant } from '../testing/fake-call';
import { ReactionBadgeComponent } from './reaction-badge.component';

describe('ReactionBadgeComponent', () => {
  beforeEach(() => {
    // Replaces the clock as well as the timers. The badge compares Date.now() with the end of a
    // raised hand, so both have to advance together.
    vi.useFakeTimers();
    TestBed.configureTestingModule({
      providers: [{ provide: LocationConfigService, useValue: { baseApiUrl: 'https://api.example/' } }],
    });
    // Writes what the badge would draw as plain text, the emoji first and then its picture, so
    // that the tests need none of the child components.
    TestBed.overrideComponent(ReactionBadgeComponent, {
      set: { imports: [], template: '{{ drawn()?.emojiName }} {{ drawn()?.custom?.imageUrl }}' },
    });
  });
  afterEach(() => vi.useRealTimers());

  const setUp = () => {
    const fixture = TestBed.createComponent(ReactionBadgeComponent);
    let resets = 0;
    fixture.componentInstance.resetReaction.subscribe(() => resets++);
    fixture.componentRef.setInput(
      'customEmojiMap',
      new Map([['party', { name: 'party', imageUrl: '/p.png' }]]),
    );
    // Makes a new participant with the same user and session each time. The reaction_id must
    // differ between calls, since the badge ignores the id that it shows already.
    const react = (emoji_code: string, reaction_id: string, more: Partial<CallReaction> = {}) => {
      const reaction: CallReaction = { type: 'emoji', emoji_code, custom: { reaction_id }, ...more };
      fixture.componentRef.setInput('participant', fakeParticipant('Ann', { reaction }));
      TestBed.tick();
    };
    // Timers and bus events change signals without rendering, so a tick comes before reading.
    const shown = () => {
      TestBed.tick();
      return (fixture.nativeElement as HTMLElement).textContent.trim();
    };
    return { react, resets: () => resets, shown, pass: (ms: number) => vi.advanceTimersByTime(ms) };
  };

  it('lets the same emoji stay longer, and another one take its place', () => {
    const { pass, react, resets, shown } = setUp();
    react(':thumbsup:', '1');
    pass(2000);
    // Starts the time again. At 4000 ms the first showing would be over, as the heart below is
    // gone after 3000 ms.
    react(':thumbsup:', '2');
    pass(2000);
    expect(shown()).toBe(':thumbsup:');
    // The repeated emoji didn't change the badge, so it caused no second reset.
    expect(resets()).toBe(1);

    react(':heart:', '3');
    expect(shown()).toBe(':heart:');
    expect(resets()).toBe(2);
    pass(3000);
    expect(shown()).toBe('');
  });

  it('shows a raised hand until it is lowered, also after another reaction', () => {
    const { pass, react, shown } = setUp();
    react(':raised_hand:', '1', { type: 'raise-hand' });
    // The hand's time runs on under the heart. Raised at 0, it returns when the heart ends by 13
    // 000 ms and is gone at 15 000 ms.
    pass(10_000);
    react(':heart:', '2');
    expect(shown()).toBe(':heart:');
    pass(3000);
    expect(shown()).toBe(':raised_hand:');
    pass(2000);
    expect(shown()).toBe('');

    react(':raised_hand:', '3', { type: 'raise-hand' });
    pass(14_000);
    expect(shown()).toBe(':raised_hand:');
    // The user id that fakeParticipant derives from "Ann". The hand would otherwise still show, as
    // the line before proves.
    TestBed.inject(ServiceBus).publish('ReceiveLowerHand', 'ann');
    expect(shown()).toBe('');

    react(':raised_hand:', '4', { type: 'raise-hand' });
    // Has no emoji, so the badge has to go by the type before it looks at the code.
    react('', '5', { type: 'lower-hand' });
    expect(shown()).toBe('');
  });

  // In order: an emoji from the map, an unknown one that brings its picture as data, one whose
  // picture lies on another host, and one without any picture. The last two draw nothing.
  it.each([
    [':party:', undefined, ':party: /p.png'],
    [':theirs:', 'data:image/png;base64,AA', ':theirs: data:image/png;base64,AA'],
    [':theirs:', 'https://elsewhere.example/seen.png', ''],
    [':unknown:', undefined, ''],
  ])('draws %s with the picture %s as "%s"', (code, image_url, drawn) => {
    const { react, shown } = setUp();
    react(code, '1', { custom: { reaction_id: '1', image_url } });
    expect(shown()).toBe(drawn);
  });
});

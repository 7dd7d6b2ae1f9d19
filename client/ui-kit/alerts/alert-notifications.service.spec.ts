import { Component, input } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { LoggerService } from '@client/core/logging/logger.service';

import { DialogService } from '../dialog/dialog.service';
import { AlertBaseDirective } from './alert-base.directive';
import { AlertNotificationsService } from './alert-notifications.service';
import { AlertRank } from './alert-stack';
import { CornerRoom } from './corner-room';
import { cardOffsets, coveredHeight } from './stack-layout';

@Component({ template: '{{ text() }}' })
class NewsCard extends AlertBaseDirective {
  readonly text = input.required<string>();
}

@Component({ template: 'Sheet' })
class Sheet {}

describe('corner alerts', () => {
  let alerts: AlertNotificationsService;
  const show = (id: string, ms?: number) => alerts.showBottomAlert(id, NewsCard, { text: id }, ms);
  const onScreen = () =>
    [...document.querySelectorAll('.vyn-alert-notification')].map((pane) => pane.textContent?.trim());
  const pass = (ms: number) => {
    TestBed.tick();
    vi.advanceTimersByTime(ms);
    TestBed.tick();
  };

  beforeEach(() => {
    vi.useFakeTimers();
    TestBed.configureTestingModule({
      providers: [{ provide: LoggerService, useValue: { debug: () => undefined } }],
    });
    alerts = TestBed.inject(AlertNotificationsService);
  });
  afterEach(() => vi.useRealTimers());

  it('show two, count the others, and let them follow in their order', () => {
    ['a', 'b', 'c', 'd'].forEach((id) => show(id));
    pass(300);
    pass(200);
    expect(onScreen()).toEqual(['a', 'b', '2 more']);

    alerts.closeAlert('a');
    pass(0);
    expect(onScreen()).toEqual(['b', '1 more']);
    pass(300);
    expect(onScreen()).toEqual(['b', '1 more', 'c']);

    alerts.closeAlert('b');
    pass(300);
    expect(onScreen()).toEqual(['c', 'd']);
  });

  it('never come once what they told of is over, and are never there twice', () => {
    ['a', 'b', 'c', 'd', 'c', 'a'].forEach((id) => show(id));
    expect(alerts.pendingBottomOverlays().map(({ id }) => id)).toEqual(['c', 'd']);

    alerts.closeAlert('d');
    alerts.closeAlert('a');
    // "c" is between the queue and the screen.
    expect(show('c')).toBeUndefined();
    alerts.closeAlert('c');
    pass(1000);
    expect(onScreen()).toEqual(['b']);
  });

  it('make room for what is more important, and come back after it', () => {
    const { News, Ringing } = AlertRank;
    const add = (id: string, rank?: AlertRank) => {
      alerts.showBottomAlert(id, NewsCard, { text: id }, undefined, rank);
      pass(300);
    };
    add('news 1', News);
    add('news 2', News);
    add('question 1');
    expect(onScreen()).toEqual(['news 2', 'question 1', '1 more']);
    ['question 2', 'question 3'].forEach((id) => add(id));
    add('call', Ringing);
    expect(onScreen()).toEqual(['4 more', 'question 2', 'call']);

    const queue = alerts.pendingBottomOverlays().map(({ id }) => id);
    expect(queue).toEqual(['question 3', 'question 1', 'news 1', 'news 2']);
    alerts.closeAlert('call');
    pass(300);
    expect(onScreen()).toEqual(['3 more', 'question 2', 'question 3']);
  });

  it('leave most of a narrow window free', () => {
    vi.stubGlobal('innerWidth', 390);
    alerts.showBottomAlert('news', NewsCard, { text: 'news' }, undefined, AlertRank.News);
    show('question');
    pass(300);
    vi.unstubAllGlobals();
    expect(onScreen()).toEqual(['question', '1 more']);
  });

  it('wait only as long as a second one would cover the buttons of a call above the page', () => {
    const floatAt = (right: number) =>
      TestBed.inject(CornerRoom).setBar(document.body, { top: 400, bottom: 350, left: right + 340, right });
    floatAt(60);
    ['a', 'b'].forEach((id) => show(id));
    pass(300);
    expect(onScreen()).toEqual(['a', '1 more']);
    floatAt(440);
    pass(300);
    pass(200);
    expect(onScreen()).toEqual(['a', 'b']);
    floatAt(60);
    pass(300);
    expect(onScreen()).toEqual(['a', '1 more']);
  });

  it('keep clear of bars at the lower edge, and then of the strip beside them', () => {
    const room = TestBed.inject(CornerRoom);
    room.setStrip(48);
    ['a', 'b', 'c'].forEach((id) => show(id));
    pass(300);
    const places = () => {
      pass(300);
      const panes = [...document.querySelectorAll<HTMLElement>('.vyn-alert-notification')];
      return panes.map(({ style }) => `${style.marginBottom} ${style.marginRight}`);
    };
    expect(places()).toEqual(['62px 20px', '74px 20px', '20px 20px']);
    room.setBar(document.body, { top: 100, bottom: 0, left: 800, right: 48 });
    expect(places()).toEqual(['162px 68px', '174px 68px', '120px 68px']);
    // A call that floats above the composer counts more.
    const call = document.createElement('div');
    const floatAt = (bottom: number) => room.setBar(call, { top: bottom + 40, bottom, left: 400, right: 60 });
    floatAt(150);
    expect(places()).toEqual(['62px 68px', '20px 68px']);
    // Further down, it is in the way only where they would stand then.
    floatAt(50);
    expect(places().sort()).toEqual(['120px 68px', '162px 68px', '174px 68px']);
    [call, document.body].forEach((bar) => room.removeBar(bar));
    expect(places().sort()).toEqual(['20px 20px', '62px 20px', '74px 20px']);
  });

  it('go by themselves after their time on the screen', () => {
    ['a', 'b'].forEach((id) => show(id));
    show('c', 5000);
    pass(10_000);
    alerts.closeAlert('a');
    pass(300);
    pass(4999);
    expect(onScreen()).toEqual(['b', 'c']);
    pass(1);
    expect(onScreen()).toEqual(['b']);
  });

  it('lie above a dialog that opens after them and covers the page', () => {
    ['a', 'b', 'c'].forEach((id) => show(id));
    pass(300);
    void TestBed.inject(DialogService).openSheet(Sheet);
    pass(300);
    const overlays = [...document.querySelectorAll('.cdk-overlay-pane')].map((pane) =>
      pane.textContent.trim(),
    );
    expect(overlays).toEqual(['Sheet', 'a', 'b', '1 more']);
  });

  it('fade before they ask to go, also when closed while they come', () => {
    const card = show('a');
    pass(100);
    card?.instance.close();
    pass(199);
    expect(card?.instance.animationState()).toBe('not-animated');
    expect(onScreen()).toEqual(['a']);
    pass(1);
    expect(onScreen()).toEqual([]);
  });

  it('come at once while a former one of their name still fades', () => {
    show('call')?.instance.close();
    pass(100);
    expect(show('call')).toBeDefined();
    pass(1000);
    expect(onScreen()).toEqual(['call']);
  });

  it.each([
    ['alone', [90], false, [20]],
    ['two', [90, 60], false, [20, 122]],
    ['two above the line that counts the waiting', [90, 60], true, [62, 164]],
  ])('lie above each other: %s', (_, heights, hasWaiting, offsets) => {
    expect(cardOffsets(heights, hasWaiting)).toEqual(offsets);
  });

  it('cover nothing of the page without cards', () => {
    expect([coveredHeight([90, 60], true), coveredHeight([], false)]).toEqual([236, 0]);
  });
});

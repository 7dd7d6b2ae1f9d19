import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { FadeComponent } from './fade.component';

@Component({
  imports: [FadeComponent],
  template: `
    <vyn-fade
      [isVisible]="isVisible()"
      [deferEnter]="true"
      (handleAnimationStart)="events.push('start')"
      (handleAnimationEnd)="events.push('end')"
    >
      Content
    </vyn-fade>
  `,
})
class Host {
  readonly isVisible = signal(true);
  readonly events: string[] = [];
}

describe('FadeComponent', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  const setUp = () => {
    const fixture = TestBed.createComponent(Host);
    const pass = (ms: number) => {
      vi.advanceTimersByTime(ms);
      TestBed.tick();
    };
    const show = (isVisible: boolean) => {
      fixture.componentInstance.isVisible.set(isVisible);
      TestBed.tick();
    };
    const element = () => fixture.nativeElement.querySelector('vyn-fade > div') as HTMLElement | null;
    TestBed.tick();
    return { events: fixture.componentInstance.events, fixture, pass, show, element };
  };

  it('keeps what it showed from the start still, and its content until it has faded out', () => {
    const { events, pass, show, element } = setUp();
    pass(1000);
    expect(element()?.classList).toContain('no-animation');

    events.length = 0;
    show(false);
    expect(element()?.classList).not.toContain('no-animation');
    pass(299);
    expect(element()?.textContent).toContain('Content');
    pass(1);
    expect(element()).toBeNull();
    expect(events).toEqual(['start', 'end']);
  });

  it('starts from transparent when it leaves before it has entered', () => {
    const { events, fixture, pass, show, element } = setUp();
    show(false);
    pass(1000);
    events.length = 0;
    show(true);
    pass(299);
    expect(events).toEqual([]);
    pass(1);
    expect(events).toEqual(['start']);
    show(false);
    expect(element()?.style.getPropertyValue('--vyn-fade-leave-start')).toBe('0');

    fixture.destroy();
    vi.runAllTimers();
    expect(events).toEqual(['start', 'start']);
  });
});

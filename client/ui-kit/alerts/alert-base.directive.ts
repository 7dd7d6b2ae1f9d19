import { Directive, afterNextRender, output, signal } from '@angular/core';

import { ReturnFocusDirective } from '../field/return-focus.directive';
import { Timers } from './timers';

const MOTION_MS = 200;

/** Base of every corner alert, which fades in and out with all it shows. */
@Directive({
  hostDirectives: [ReturnFocusDirective],
  host: {
    role: 'alert',
    class: 'vyn-alert',
    '[class.vyn-alert-shown]': "animationState() === 'animated'",
  },
})
export abstract class AlertBaseDirective {
  readonly animationState = signal<'not-animated' | 'animated'>('not-animated');
  /** Whether the alert is over, and only fades. */
  isLeaving = false;
  /** The alert has faded and may be taken off the screen. */
  readonly dismiss = output();

  private readonly timers = new Timers();

  constructor() {
    afterNextRender(() => this.timers.after(MOTION_MS, () => this.animationState.set('animated')));
  }

  close(): void {
    // An alert that is closed while it appears must not finish appearing.
    this.timers.clear();
    this.isLeaving = true;
    this.animationState.set('not-animated');
    this.timers.after(MOTION_MS, () => this.dismiss.emit());
  }
}

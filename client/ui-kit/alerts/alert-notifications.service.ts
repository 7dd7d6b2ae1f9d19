import { ComponentRef, InputSignal, Service, Type, effect, inject, untracked } from '@angular/core';

import { LoggerService } from '@client/core/logging/logger.service';

import { DialogService } from '../dialog/dialog.service';
import { AlertBaseDirective } from './alert-base.directive';
import { AlertRank, AlertStack, Corner, CornerAlert } from './alert-stack';
import { leadKeysToCards } from './keys-to-cards';

type ValueOf<Field> = Field extends InputSignal<infer Value> ? Value : never;

/** The values for a card's inputs, by their names. */
type InputsOf<Card> = {
  readonly [Name in keyof Card as [ValueOf<Card[Name]>] extends [never] ? never : Name]?: ValueOf<Card[Name]>;
};

type Shown<Card> = ComponentRef<Card> | undefined;

/**
 * Places the small cards that float above every screen at the window's right edge. An id that is on the
 * screen or waits already isn't taken again.
 */
@Service()
export class AlertNotificationsService {
  private readonly logger = inject(LoggerService);
  private readonly stacks = { bottom: new AlertStack('bottom'), top: new AlertStack('top') };

  readonly pendingBottomOverlays = this.stacks.bottom.queue;
  readonly pendingTopOverlays = this.stacks.top.queue;

  constructor() {
    leadKeysToCards();
    const { pageCovers } = inject(DialogService);
    effect(() => {
      if (pageCovers().length) {
        untracked(() => Object.values(this.stacks).forEach((stack) => stack.raise()));
      }
    });
  }

  showBottomAlert<Card extends AlertBaseDirective>(
    id: string,
    component: Type<Card>,
    inputs?: InputsOf<Card>,
    autoDismissMs?: number,
    rank: AlertRank = AlertRank.Question,
  ): Shown<Card> {
    return this.show('bottom', { id, component, inputs, autoDismissMs, rank }) as Shown<Card>;
  }

  showTopAlert<Card extends AlertBaseDirective>(
    id: string,
    component: Type<Card>,
    inputs?: InputsOf<Card>,
    autoDismissMs?: number,
    rank: AlertRank = AlertRank.Question,
  ): Shown<Card> {
    return this.show('top', { id, component, inputs, autoDismissMs, rank }) as Shown<Card>;
  }

  /** Takes the alert off the screen at once, or out of the queue, because what it tells of is over. */
  closeAlert(id: string): void {
    this.stacks.bottom.close(id);
    this.stacks.top.close(id);
  }

  private show(position: Corner, alert: CornerAlert): ComponentRef<AlertBaseDirective> | undefined {
    const { id, component, inputs, autoDismissMs } = alert;
    this.logger.debug(
      `AlertNotificationsService - Showing ${position} alert: id: ${id}, component: ${component.name}, inputs: ${JSON.stringify(inputs)}, autoDismissMs: ${autoDismissMs}`,
    );
    const isKnown = Object.values(this.stacks).some((stack) => stack.has(id));
    return isKnown ? undefined : this.stacks[position].show(alert);
  }
}

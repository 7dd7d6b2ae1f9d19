/*
 * Prepares what the alert's template shows about waiting visitors. Everything is computed from the
 * CallVisitors that the input function returns, so the text and the list follow its signals while
 * the alert is open.
 */
import { Component, computed, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { AlertBaseDirective } from '@client/ui-kit/alerts/alert-base.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { IconComponent, Invitee, WaivingHand_Duotone } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

import { CallVisitors } from './call-visitors';

/** Asks whether visitors may join the call. */
@Component({
  selector: 'halvio-call-visitor-requests-alert',
  imports: [ButtonComponent, IconComponent, MatTooltip, TooltipIfClippedDirective],
  templateUrl: './call-visitor-requests-alert.component.html',
  styleUrls: ['../alert-card.scss', './call-visitor-requests-alert.component.scss'],
})
export class CallVisitorRequestsAlertComponent extends AlertBaseDirective {
  /** The call's visitors, given by a function, because what an alert gets is logged. */
  readonly ofCall = input.required<() => CallVisitors>();
  readonly switchOrgs = input.required<() => void>();

  protected readonly icons = { Invitee, WaivingHand_Duotone };
  /**
   * The first call reads the input, the second runs the function that it holds.
   */
  protected readonly visitors = computed(() => this.ofCall()());
  /**
   * While the person is in another org, the facade gives these without names.
   */
  protected readonly requests = computed(() => this.visitors().requests());
  /**
   * The start of a sentence, with its verb: one request gives "A visitor is", three give "3
   * visitors are".
   */
  protected readonly count = computed(() => {
    const { length } = this.requests();
    return length === 1 ? 'A visitor is' : `${length} visitors are`;
  });
}

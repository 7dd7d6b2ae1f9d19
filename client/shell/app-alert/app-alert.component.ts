/*
 * Frames an alert as a card with a close button and chooses the content by `alertType`. While a
 * dialog or a call is there, the host is hidden but not destroyed, so a tour keeps its page and
 * returns where it was. A click on the button asks the facade to dismiss the alert first, and the
 * card closes only once that has succeeded.
 */
import { Component, computed, inject, input, signal } from '@angular/core';

import { ChatCalls } from '@client/chat/store/calls/chat-calls';
import { AlertBaseDirective } from '@client/ui-kit/alerts/alert-base.directive';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Close_Medium } from '@client/ui-kit/icons';
import { AppAlert } from '@common/protocol/app-alert';

import { AppAlertsFacade } from './app-alerts.facade';
import { OnboardingAlertComponent } from './onboarding-alert.component';

/**
 * A card that a person sees until they close it. It can wait, so it stays away from dialogs and calls, whose buttons it
 * would cover in a small window.
 */
@Component({
  selector: 'halvio-app-alert',
  imports: [ButtonComponent, ButtonNameDirective, OnboardingAlertComponent],
  template: `
    <div class="card">
      @if (alert().alertType === 'Onboarding') {
        <halvio-onboarding-alert />
      }
      <button
        class="vyn-button vyn-tertiary small-button"
        data-pw="alert-dismiss"
        vynName="Close"
        [icon]="icons.Close_Medium"
        [attr.aria-busy]="isClosing() || null"
        (click)="dismissAndClose()"
      ></button>
    </div>
  `,
  styles: `
    .card {
      position: relative;
      width: min(480px, var(--card-room));
      min-height: 40px;
      overflow: hidden;
      border: 1px solid var(--color-border-muted);
      border-radius: var(--radius-175);
      background: var(--color-surface-elevated);
      box-shadow: var(--shadow-300);
    }

    .card > button {
      position: absolute;
      top: 6px;
      right: 6px;
    }
  `,
  host: { '[hidden]': 'isWaiting()' },
})
export class AppAlertComponent extends AlertBaseDirective {
  /**
   * Only chooses the content. Closing doesn't pass it on: the facade dismisses the alert that it
   * holds as the latest one.
   */
  readonly alert = input.required<AppAlert>();

  private readonly alerts = inject(AppAlertsFacade);
  private readonly hasDialog = inject(DialogService).isAnyShown;
  private readonly calls = inject(ChatCalls).ofWindow;
  protected readonly isWaiting = computed(() => this.hasDialog() || this.calls()?.isThere());
  protected readonly icons = { Close_Medium };
  /**
   * Stays true after a success, because the card is on its way out then; only a failure sets it
   * back.
   */
  protected readonly isClosing = signal(false);

  /** The card stays if the service doesn't learn of it; a toast says so. */
  protected async dismissAndClose(): Promise<void> {
    // The button is merely marked as busy and still takes clicks, so a second click during the
    // request would send the dismissal again.
    if (this.isClosing()) {
      return;
    }
    this.isClosing.set(true);
    try {
      // Has to come before `close`: a rejection jumps to the `catch`, which leaves the card open
      // and its button usable for another try.
      await this.alerts.dismissAlert();
      this.close();
    } catch {
      this.isClosing.set(false);
    }
  }
}

import { DestroyRef, computed, effect, inject, untracked } from '@angular/core';

import { AlertNotificationsService } from '@client/ui-kit/alerts/alert-notifications.service';

import { SteeredCall } from '../state/steered-call';
import { CallVisitorRequestsAlertComponent } from './call-visitor-requests-alert.component';

const ALERT = 'call-visitor-requests';

/** Asks about visitors in the window that shows the call, and only there. */
export function showVisitorRequests({
  visitors,
  switchToCallOrg: switchOrgs,
}: Pick<SteeredCall, 'visitors' | 'switchToCallOrg'>): void {
  if (!visitors) {
    return;
  }
  const alerts = inject(AlertNotificationsService);
  const isAsked = computed(() => visitors.requests().length > 0);
  effect(() => {
    if (isAsked()) {
      untracked(() =>
        alerts.showBottomAlert(ALERT, CallVisitorRequestsAlertComponent, {
          ofCall: () => visitors,
          switchOrgs,
        }),
      );
    } else {
      alerts.closeAlert(ALERT);
    }
  });
  inject(DestroyRef).onDestroy(() => alerts.closeAlert(ALERT));
}

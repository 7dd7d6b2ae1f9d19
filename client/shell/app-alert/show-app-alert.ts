/*
 * Waits for the first screen to be idle, asks for the latest alert, loads the card's code on
 * demand and shows the card at the bottom. The shell may go away during the waits, so `destroyed`
 * is checked before asking and again before showing.
 */
import { DestroyRef, inject } from '@angular/core';

import { FirstScreen } from '@client/core/first-screen/first-screen';
import { importAgain } from '@client/core/utils/async/import-again';
import { AlertNotificationsService } from '@client/ui-kit/alerts/alert-notifications.service';
import { AlertRank } from '@client/ui-kit/alerts/alert-stack';

import { AppAlertsFacade } from './app-alerts.facade';

/** Shows the card that waits for the person, as long as the shell is there. */
export async function showAppAlert(): Promise<void> {
  // Injected before the first `await`, because the injection context is gone after it.
  const [alerts, facade, shell] = [
    inject(AlertNotificationsService),
    inject(AppAlertsFacade),
    inject(DestroyRef),
  ];
  await inject(FirstScreen).idle();
  const alert = shell.destroyed ? undefined : await facade.getLatestAppAlert();
  if (!alert) {
    return;
  }
  const { AppAlertComponent } = await importAgain(() => import('./app-alert.component'));
  if (!shell.destroyed) {
    const id = alert.alertType === 'Onboarding' ? 'onboarding-alert' : (alert.appFeatureId ?? 'app-alert');
    alerts.showBottomAlert(id, AppAlertComponent, { alert }, undefined, AlertRank.News);
    shell.onDestroy(() => alerts.closeAlert(id));
  }
}

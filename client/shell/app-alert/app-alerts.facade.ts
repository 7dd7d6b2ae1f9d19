import { Service, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { BaseFacade } from '@client/core/facade/base-facade';
import { Commands } from '@client/core/facade/commands';
import { AppAlert } from '@common/protocol/app-alert';

import { AppAlertsApi } from './app-alerts-api';

interface AppAlertsState {
  readonly latestAppAlert: AppAlert | undefined;
}

/** The card that the service wants the person to see, such as the tour for newcomers. */
@Service()
export class AppAlertsFacade extends BaseFacade<AppAlertsState> {
  private readonly api = inject(AppAlertsApi);
  private readonly commands = new Commands(this.generation);

  readonly state = this.initState({ latestAppAlert: undefined });
  readonly latestAppAlert = this.state.latestAppAlert;

  /** Asks for the card. A failure isn't shown: the card comes with the next start. */
  async getLatestAppAlert(): Promise<AppAlert | undefined> {
    const belongs = this.generation.ofRead();
    const alert = await this.api.getUserAppAlerts().catch(() => null);
    if (!alert || !belongs()) {
      return undefined;
    }
    patchState(this.state, { latestAppAlert: alert });
    return alert;
  }

  /** Rejects if the service doesn't know of the dismissal, since the card would come again. */
  async dismissAlert(): Promise<void> {
    const alert = this.latestAppAlert();
    if (alert) {
      await this.commands.run({
        send: () => this.api.dismissUserAppAlert(alert),
        failure: 'Failed to dismiss alert',
      });
    }
  }
}

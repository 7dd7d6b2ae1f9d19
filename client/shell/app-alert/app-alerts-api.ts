import { Service } from '@angular/core';

import { AdminApi } from '@client/core/api/admin-api';
import { AppAlert } from '@common/protocol/app-alert';

/** The REST client of the cards that a person sees once. */
@Service()
export class AppAlertsApi extends AdminApi {
  /** Nothing if the person has seen them all. */
  getUserAppAlerts(): Promise<AppAlert | null> {
    return this.get('v1/appAlerts/desktop');
  }

  dismissUserAppAlert(alert: AppAlert): Promise<unknown> {
    return this.post('v1/appAlerts/desktop/dismiss', alert);
  }
}

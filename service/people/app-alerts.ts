import type { AppAlert } from '@common/protocol/app-alert';

import { Endpoints } from '../core/endpoints';
import { isOneOf, requiredField } from '../core/fields';

const TOUR: AppAlert = { alertType: 'Onboarding' };

/** Cards that a person sees once. The only one is the tour for newcomers. */
export function appAlertRoutes(on: Endpoints): void {
  on.get('/appAlerts/desktop', ({ context, caller }): AppAlert | undefined => {
    const dismissed = context.db.get(
      'SELECT 1 FROM dismissed_app_alerts WHERE person_id = ? AND alert_type = ?',
      caller.personId,
      TOUR.alertType,
    );
    return dismissed ? undefined : TOUR;
  });
  on.post('/appAlerts/desktop/dismiss', ({ context, caller, body }) => {
    context.db.run(
      'INSERT OR IGNORE INTO dismissed_app_alerts (person_id, alert_type) VALUES (?, ?)',
      caller.personId,
      requiredField(body, 'alertType', isOneOf('Onboarding', 'AppFeature')),
    );
  });
}

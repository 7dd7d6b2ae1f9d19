import { Service } from '@angular/core';

import { AdminApi } from '@client/core/api/admin-api';
import { Integration } from '@client/core/records/org-records';

/** The REST client of the apps of the current org. */
@Service()
export class IntegrationsApi extends AdminApi {
  getIntegrations(): Promise<Integration[]> {
    return this.get('v1/orgs/[org]/integrations');
  }
}

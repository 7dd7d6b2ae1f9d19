import { inject } from '@angular/core';

import { LocationConfigService } from '@client/core/location/location-config.service';

/** Makes the addresses to which outside systems post. The service's own address can change while the page is open. */
export function webhookUrls(): (webhookId: string) => string {
  const location = inject(LocationConfigService);
  return (webhookId) => `${location.baseApiUrl}api/hooks/${webhookId}`;
}

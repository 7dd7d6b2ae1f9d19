import { inject, signal } from '@angular/core';

import { LoggerService } from '@client/core/logging/logger.service';

/** Which space's channels the left bar lists. Direct messages have none. */
export class CurrentSpace {
  private readonly logger = inject(LoggerService);
  /** No space is current until a view says so. */
  private readonly spaceId = signal<string | undefined>('loading');
  readonly id = this.spaceId.asReadonly();

  readonly set = (spaceId: string | undefined): void => {
    this.logger.debug('[HalvioDataState] Setting current space', spaceId);
    this.spaceId.set(spaceId || undefined);
  };
}

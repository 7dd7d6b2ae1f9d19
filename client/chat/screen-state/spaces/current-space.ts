import { inject, signal } from '@angular/core';

import { LoggerService } from '@client/core/logging/logger.service';

/** The space whose channels the left bar lists; undefined for direct messages. */
export class CurrentSpace {
  private readonly logger = inject(LoggerService);
  /** Starts with an id that no space has: none is current until a view says so. */
  private readonly spaceId = signal<string | undefined>('loading');
  readonly id = this.spaceId.asReadonly();

  readonly set = (spaceId: string | undefined): void => {
    this.logger.debug('[HalvioDataState] Setting current space', spaceId);
    this.spaceId.set(spaceId || undefined);
  };
}

import { Service, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { EntityStateHelper } from '@client/core/facade/entity-state-helper';
import { Feedback } from '@client/core/feedback/feedback';
import { WebSocketService } from '@client/core/socket/web-socket.service';

/** Starts what the client's root component starts, for gallery pages that talk to the service. */
@Service()
export class RunningClient {
  readonly isReady = inject(AuthFacade).isAuthenticated;

  constructor() {
    EntityStateHelper.registerNotificationService(inject(Feedback));
    inject(WebSocketService).init();
  }
}

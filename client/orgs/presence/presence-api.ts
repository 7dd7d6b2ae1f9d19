import { Service } from '@angular/core';

import { FeatureApi } from '@client/core/api/feature-api';
import { path } from '@client/core/api/path';
import { withRetry } from '@client/core/http/retry-context';
import { PresenceStatus } from '@common/protocol/chat-enums';
import { UserPresence } from '@common/protocol/people-records';

const PRESENCES = 'v1/orgs/[org]/views/internalUserPresences';

/** The REST client of who is there. */
@Service()
export class PresenceApi extends FeatureApi {
  getUserPresence(userId: string): Promise<UserPresence> {
    return this.get(path`v1/orgs/[org]/views/internalUserPresences/${userId}`);
  }

  getUserPresencesByIds(userIds: readonly string[]): Promise<UserPresence[]> {
    return this.post(PRESENCES, { userIds }, { context: withRetry(true) });
  }

  setManualPresence(isActive: boolean, userId: string): Promise<unknown> {
    const presence = isActive ? PresenceStatus.Active : PresenceStatus.Away;
    return this.post(path`v1/orgs/[org]/userInternalManualPresence/users/${userId}`, { userId, presence });
  }
}

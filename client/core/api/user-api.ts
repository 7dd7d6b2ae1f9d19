import { Service } from '@angular/core';

import { User } from '@common/protocol/people-records';
import { ScopedRole } from '@common/protocol/permission';

import { AdminApi } from './admin-api';
import { path } from './path';
import { withRetry } from '../http/retry-context';

/** The REST client of a single user and what they may do: all that a new session has to know. */
@Service()
export class UserApi extends AdminApi {
  getUser(userId: string): Promise<User> {
    return this.get(path`v1/orgs/[org]/users/${userId}`);
  }

  /** Sends the request only once, since its callers repeat it themselves. */
  getUserPermissions(userId: string): Promise<string[]> {
    return this.get(path`v1/orgs/[org]/users/${userId}/permissions`, { context: withRetry(false) });
  }

  getUserScopedRoles(scope: string, userId: string): Promise<ScopedRole[]> {
    return this.get(path`v1/orgs/[org]/users/${userId}/scopedRoles`, { params: { scope } });
  }

  /** The zone of this device, by its IANA name. */
  pingTimezone(timezone: string): Promise<unknown> {
    return this.post('v1/person/timezonePing', { timezone });
  }
}

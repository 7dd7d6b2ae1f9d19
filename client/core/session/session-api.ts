import { HttpHeaders } from '@angular/common/http';
import { Service } from '@angular/core';

import { AuthStateResponse } from '@common/protocol/auth-records';

import { AdminApi } from '../api/admin-api';

/** The REST client that keeps a session alive, takes it to another org and ends it. */
@Service()
export class SessionApi extends AdminApi {
  /**
   * Sends the refresh token as the body. A page without a session also sends the session token that it was
   * given.
   */
  authenticate(refreshToken: string, sessionToken?: string): Promise<AuthStateResponse> {
    const headers = new HttpHeaders(sessionToken ? { Authorization: `Bearer ${sessionToken}` } : {});
    return this.post('v1/refreshTokens/exchange', refreshToken, { headers });
  }

  /** Goes on with a session from another program. It gets a login of its own here, which ends by itself. */
  takeOver(refreshToken: string): Promise<AuthStateResponse> {
    return this.post('v1/refreshTokens/exchange', refreshToken, { params: { isTakenOver: true } });
  }

  exchangeSessionToken(organizationId: string, sessionToken: string): Promise<AuthStateResponse> {
    const body = { session_token: sessionToken, organization_id: organizationId };
    return this.post('v1/stytch/sessions/exchange', body);
  }

  revokeSession(sessionToken: string): Promise<unknown> {
    return this.post('v1/stytch/sessions/revoke', { session_token: sessionToken });
  }
}

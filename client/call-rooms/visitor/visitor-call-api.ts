/*
 * Carries a visitor's request to join from registration to withdrawal. Registering returns the
 * visitor token that the other three calls need, and requestToJoin returns the id that getRequest
 * and cancelRequest need. The token is passed in on each call, so the caller has to keep the
 * newest one.
 */
import { Service, inject } from '@angular/core';

import { FeatureApi } from '@client/core/api/feature-api';
import { path } from '@client/core/api/path';
import { withVisitorToken } from '@client/core/http/visitor-token-context';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { VisitorRegistration, VisitorRequestStatus } from '@common/protocol/call-room-records';

/** The REST client of people without an account, who ask to join a room's call. */
@Service()
export class VisitorCallApi extends FeatureApi {
  private readonly location = inject(LocationConfigService);

  registerVisitor(roomId: string, displayName: string): Promise<VisitorRegistration> {
    return this.post(path`v1/callRooms/${roomId}/visitors`, { displayName });
  }

  requestToJoin(roomId: string, visitorToken: string): Promise<{ readonly requestId: string }> {
    return this.post(path`v1/callRooms/${roomId}/visitorRequests`, null, {
      context: withVisitorToken(visitorToken),
    });
  }

  getRequest(roomId: string, requestId: string, visitorToken: string): Promise<VisitorRequestStatus> {
    return this.get(this.requestPath(roomId, requestId), { context: withVisitorToken(visitorToken) });
  }

  /** Reaches the service also while the page closes, which a request of Angular's client wouldn't. */
  async cancelRequest(roomId: string, requestId: string, visitorToken: string): Promise<void> {
    const headers = this.getVersionHeaders();
    // Goes around Angular's HttpClient and its interceptors, so the base URL and the headers are
    // put together by hand. An error status such as 404 doesn't reject, because fetch rejects only
    // when the request itself fails.
    await fetch(`${this.location.baseApiUrl}api/${this.requestPath(roomId, requestId)}`, {
      method: 'DELETE',
      keepalive: true,
      headers: {
        Authorization: `Bearer ${visitorToken}`,
        'Content-Type': headers.get('Content-Type') ?? '',
      },
    });
  }

  private requestPath(roomId: string, requestId: string): string {
    // Relative, without the api prefix: cancelRequest has to add that itself.
    return path`v1/callRooms/${roomId}/visitorRequests/${requestId}`;
  }
}

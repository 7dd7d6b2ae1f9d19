import { LocationConfigService } from '@client/core/location/location-config.service';

import { CallClient, CallConnectOptions, CallPort } from '../port/call-port';
import { WebRtcClient } from './web-rtc-client';

/** Carries calls from browser to browser; the service only brings them together. */
export class WebRtcPort implements CallPort {
  constructor(private readonly location: Pick<LocationConfigService, 'baseApiUrl'>) {}

  connect({ token, tokenProvider }: CallConnectOptions): CallClient {
    return new WebRtcClient({ address: `${this.location.baseApiUrl}api/`, token, tokenProvider });
  }
}

import { LocationConfigService } from '@client/core/location/location-config.service';

import { CallClient, CallConnectOptions, CallPort } from '../port/call-port';
import { WebRtcClient } from './web-rtc-client';

/** Carries calls by WebRTC, from browser to browser or over the media server. */
export class WebRtcPort implements CallPort {
  constructor(private readonly location: Pick<LocationConfigService, 'baseApiUrl'>) {}

  connect({ token, tokenProvider }: CallConnectOptions): CallClient {
    return new WebRtcClient({ address: `${this.location.baseApiUrl}api/`, token, tokenProvider });
  }
}

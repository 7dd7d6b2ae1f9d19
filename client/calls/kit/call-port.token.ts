import { InjectionToken, inject } from '@angular/core';

import { LocationConfigService } from '@client/core/location/location-config.service';

import { CallPort } from '../port/call-port';
import { WebRtcPort } from '../webrtc/web-rtc-port';

/** What carries the calls of this client. */
export const CALL_PORT = new InjectionToken<CallPort>('call port', {
  factory: () => new WebRtcPort(inject(LocationConfigService)),
});

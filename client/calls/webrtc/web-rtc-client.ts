import { CallKind } from '@common/calls/call-relay';

import { Call, CallClient } from '../port/call-port';
import { CallLineOptions } from './call-line';
import { WebRtcCall } from './web-rtc-call';

/** One person's way into one call, whose token it holds. */
export class WebRtcClient implements CallClient {
  private current: WebRtcCall | undefined;

  constructor(private readonly options: CallLineOptions) {}

  call(type: CallKind, id: string): Call {
    this.current = new WebRtcCall(type, id, this.options);
    return this.current;
  }

  async disconnect(): Promise<void> {
    await this.current?.leave();
  }
}

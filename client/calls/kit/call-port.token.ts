import { InjectionToken } from '@angular/core';

import { CallPort } from '../port/call-port';

/** What carries the calls of this client. */
export const CALL_PORT = new InjectionToken<CallPort>('call port');

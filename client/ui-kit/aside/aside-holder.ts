import { inject } from '@angular/core';

import { ServiceBus } from '@client/core/bus/service-bus';

import { AsideBusEvents } from './aside-bus-events';

/** Lets an aside that shows only while it is pointed at stay for as long as a menu of it is open. */
export function asideHolder(): (isHeld: boolean) => void {
  const bus = inject(ServiceBus);
  return (isHeld) => bus.publish(isHeld ? AsideBusEvents.IgnoreMouseOut : AsideBusEvents.ListenForMouseOut);
}

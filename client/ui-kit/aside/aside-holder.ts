import { inject } from '@angular/core';

import { ServiceBus } from '@client/core/bus/service-bus';

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    /** The pointer leaves an aside that shows only while it is pointed at for a menu of it, so it has to stay. */
    IgnoreMouseOut: void;
    ListenForMouseOut: void;
  }
}

/** Lets an aside that shows only while it is pointed at stay for as long as a menu of it is open. */
export function asideHolder(): (isHeld: boolean) => void {
  const bus = inject(ServiceBus);
  return (isHeld) => bus.publish(isHeld ? 'IgnoreMouseOut' : 'ListenForMouseOut');
}

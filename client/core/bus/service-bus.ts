import { Service } from '@angular/core';
import { Observable, Subject } from 'rxjs';

/**
 * Every event of the client with its payload. A feature adds its own from the file
 * that names them, so that two features can't use one name for different things:
 *
 *     declare module '@client/core/bus/service-bus' {
 *       interface BusEvents { GoTo: void }
 *     }
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface BusEvents {}

export type BusEventName = keyof BusEvents;

type PayloadArguments<Name extends BusEventName> = BusEvents[Name] extends void
  ? []
  : [payload: BusEvents[Name]];

/** One stream for each name. All instances on the page share them, also those in parts that load later. */
const streams = new Map<string, Subject<unknown>>();

function streamOf(name: string): Subject<unknown> {
  let stream = streams.get(name);
  if (!stream) {
    stream = new Subject();
    streams.set(name, stream);
  }
  return stream;
}

/** The page's event bus: parts that don't know each other meet here. */
@Service()
export class ServiceBus {
  /** Calls all handlers before it returns. If one fails, that is reported and the others still run. */
  publish<Name extends BusEventName>(name: Name, ...[payload]: PayloadArguments<Name>): void {
    streamOf(name).next(payload);
  }

  /** Later events only: nothing is replayed. */
  on<Name extends BusEventName>(name: Name): Observable<BusEvents[Name]> {
    return streamOf(name).asObservable() as Observable<BusEvents[Name]>;
  }
}

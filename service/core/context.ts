import { Outbox } from '../outbox/outbox';
import { EventHub } from '../realtime/event-hub';
import { Database } from './database';

/** What every resource of the service works with. */
export interface ServiceContext {
  readonly db: Database;
  readonly events: EventHub;
  readonly outbox: Outbox;
}

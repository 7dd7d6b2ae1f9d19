import { EventHub } from '../realtime/event-hub';
import { Database } from './database';

/** What every resource of the service works with. What belongs to one of them is added in its own folder. */
export interface ServiceContext {
  readonly db: Database;
  readonly events: EventHub;
  /** Where clients reach the service, without a final slash. */
  readonly url: string;
}

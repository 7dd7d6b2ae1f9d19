import { EventHub } from '../realtime/event-hub';
import { Database } from './database';

/** What all resources of the service use. Each can add its own parts in its own folder. */
export interface ServiceContext {
  readonly db: Database;
  readonly events: EventHub;
  /** Where clients reach the service, without a final slash. */
  readonly url: string;
}

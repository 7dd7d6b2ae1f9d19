import { FeatureFlags } from '../flags/feature-flags';
import { Outbox } from '../outbox/outbox';
import type { PeopleExtension } from '../people/people-extension';
import { Presence } from '../people/presence';
import { EventHub } from '../realtime/event-hub';
import { Database } from './database';

/** What every resource of the service works with. */
export interface ServiceContext {
  readonly db: Database;
  readonly events: EventHub;
  readonly presence: Presence;
  readonly outbox: Outbox;
  readonly flags: FeatureFlags;
  /** Where clients reach the service, without a final slash. */
  readonly url: string;
  /** Resources that give people roles of their own or follow changes of people and groups. */
  readonly peopleExtensions: PeopleExtension[];
}

import { Audience, Event } from '../realtime/event-hub';
import { ServiceContext } from './context';

export type Publish = (audience: Audience, event: Event) => void;

/** One change in the making: what it works with, and how it tells others once it has succeeded. */
export interface Work {
  readonly context: ServiceContext;
  readonly publish: Publish;
}

export const tellUsers = ({ publish }: Work, userIds: Iterable<string>, event: Event): void =>
  publish({ userIds }, event);

/** Also reaches people while they look at another of their orgs. */
export const tellPersons = ({ publish }: Work, personIds: Iterable<string>, event: Event): void =>
  publish({ personIds }, event);

/** For what the service does by itself, when the time has come: others hear of it at once. */
export const ownWork = (context: ServiceContext): Work => ({
  context,
  publish: (audience, event) => context.events.publish(audience, event),
});

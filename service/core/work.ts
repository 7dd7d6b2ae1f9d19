import { Audience, Event } from '../realtime/event-hub';
import { ServiceContext } from './context';

export type Publish = (audience: Audience, event: Event) => void;

/** A change that is being made. `publish` tells others about it, but only after it has succeeded. */
export interface Work {
  readonly context: ServiceContext;
  readonly publish: Publish;
}

export const tellUsers = ({ publish }: Work, userIds: Iterable<string>, event: Event): void =>
  publish({ userIds }, event);

/** Sends an event to people in all their orgs. */
export const tellPersons = ({ publish }: Work, personIds: Iterable<string>, event: Event): void =>
  publish({ personIds }, event);

/** Does something once the change is stored and answered, such as calling a system outside. */
export const afterwards = ({ publish }: Work, task: () => void): void =>
  publish({}, () => {
    task();
    return undefined;
  });

/**
 * For changes that the service makes by itself, at a certain time for instance. Their events are sent at
 * once.
 */
export const ownWork = (context: ServiceContext): Work => ({
  context,
  publish: (audience, event) => context.events.publish(audience, event),
});

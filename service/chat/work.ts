import type { ChatSocketMessage } from '@client/core/records/chat-socket-events';

import { ServiceContext } from '../core/context';
import { badRequest } from '../core/http-error';
import type { Publish } from '../people/people-extension';

/** One change in the making: what it works with, and how it tells others once it has succeeded. */
export interface Work {
  readonly context: ServiceContext;
  readonly publish: Publish;
}

export function tellUsers({ publish }: Work, userIds: Iterable<string>, event: ChatSocketMessage): void {
  publish({ userIds }, { ...event });
}

/** Also reaches people while they look at another of their orgs. */
export function tellPersons({ publish }: Work, personIds: Iterable<string>, event: ChatSocketMessage): void {
  publish({ personIds }, { ...event });
}

/** The value, or 400 when the client left it out. */
export function required<T>(value: T | null | undefined, name: string): T {
  if (value === undefined || value === null) {
    throw badRequest(`"${name}" is missing.`);
  }
  return value;
}

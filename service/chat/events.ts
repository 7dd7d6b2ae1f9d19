import type { ChatSocketMessage } from '@client/core/records/chat-socket-events';

import { Work } from '../core/work';

export function tellUsers({ publish }: Work, userIds: Iterable<string>, event: ChatSocketMessage): void {
  publish({ userIds }, { ...event });
}

/** Also reaches people while they look at another of their orgs. */
export function tellPersons({ publish }: Work, personIds: Iterable<string>, event: ChatSocketMessage): void {
  publish({ personIds }, { ...event });
}

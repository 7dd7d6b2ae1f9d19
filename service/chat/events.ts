import type { ChatSocketMessage } from '@client/core/records/chat-socket-events';

import { Work } from '../core/work';
import { Audience } from '../realtime/event-hub';

/** A message, or how to make it at the moment of sending. */
export type ChatEvent = ChatSocketMessage | (() => ChatSocketMessage | undefined);

export const tellUsers = (work: Work, userIds: Iterable<string>, event: ChatEvent) =>
  tell(work, { userIds }, event);

/** Also reaches people while they look at another of their orgs. */
export const tellPersons = (work: Work, personIds: Iterable<string>, event: ChatEvent) =>
  tell(work, { personIds }, event);

function tell({ publish }: Work, audience: Audience, event: ChatEvent): void {
  if (typeof event !== 'function') {
    publish(audience, { ...event });
    return;
  }
  publish(audience, () => {
    const message = event();
    return message && { ...message };
  });
}

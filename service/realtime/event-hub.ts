import { randomUUID } from 'node:crypto';

import type { ChatSocketMessage } from '@client/core/records/chat-socket-events';
import type { EmojiSocketMessage } from '@client/core/records/emoji-records';
import type { PeopleSocketMessage } from '@client/core/records/people-socket-events';

/** Who hears of an event. Only sessions in the given org, unless there is none. */
export interface Audience {
  readonly orgId?: string;
  /** Only sessions in other orgs. */
  readonly exceptOrgId?: string;
  readonly userIds?: Iterable<string>;
  readonly personIds?: Iterable<string>;
  /** The event is the last that these sockets hear. */
  readonly thenClose?: boolean;
}

/**
 * What is sent, or how to find it out at the moment of sending. Requests that overlap may tell of
 * themselves in another order than they happened, so a count that both change must be taken then.
 */
export type Event = Message | (() => Message | undefined);

/** Somebody's role in a place is another one now, or gone; the scope is the place's path. */
interface ScopedRoleMessage {
  readonly type: 'ScopedRoleSet' | 'ScopedRoleRemoved';
  readonly scope: string;
}

type Message = ChatSocketMessage | EmojiSocketMessage | PeopleSocketMessage | ScopedRoleMessage;

/** One open socket and whose it is. */
export interface Listener {
  readonly sessionId: string;
  readonly personId: string;
  readonly userId: string;
  readonly orgId: string;
  send(text: string): void;
  close(): void;
}

/** Brings what one person does to everybody whom it concerns. */
export class EventHub {
  private readonly listeners = new Set<Listener>();

  add(listener: Listener): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  /** Users with at least one open socket in the org. */
  onlineUserIds(orgId: string): Set<string> {
    return new Set([...this.listeners].filter((one) => one.orgId === orgId).map((one) => one.userId));
  }

  /** Ends connections, as when their session is revoked. */
  disconnect(isMeant: (listener: Listener) => boolean): void {
    [...this.listeners].filter(isMeant).forEach((listener) => listener.close());
  }

  publish(audience: Audience, event: Event): void {
    const message = typeof event === 'function' ? event() : event;
    if (!message) {
      return;
    }
    const userIds = audience.userIds && new Set(audience.userIds);
    const personIds = audience.personIds && new Set(audience.personIds);
    const text = JSON.stringify({ uuid: randomUUID(), ...message });
    for (const listener of this.listeners) {
      if (
        (!audience.orgId || listener.orgId === audience.orgId) &&
        listener.orgId !== audience.exceptOrgId &&
        (!userIds || userIds.has(listener.userId)) &&
        (!personIds || personIds.has(listener.personId))
      ) {
        listener.send(text);
        if (audience.thenClose) {
          listener.close();
        }
      }
    }
  }
}

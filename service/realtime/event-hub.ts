import { randomUUID } from 'node:crypto';

import type { ServerEvent, ServerEventType } from '@common/protocol/server-event';

/** Who gets an event. With `orgId`, only sessions in that org do. */
export interface Audience {
  readonly orgId?: string;
  /** Excludes sessions in this org. */
  readonly exceptOrgId?: string;
  readonly userIds?: Iterable<string>;
  readonly personIds?: Iterable<string>;
  /** Chooses among the sessions that the other fields leave. */
  readonly isMeant?: (listener: Listener) => boolean;
  /** What some of them get in place of the event. */
  readonly instead?: (listener: Listener) => ServerEvent | undefined;
  /** Only this visitor of a call room. No other event reaches visitors. */
  readonly visitorId?: string;
  /** Closes the connections after the event. */
  readonly thenClose?: boolean;
}

/**
 * A message, or a function that creates it when it is sent. Events of overlapping requests may be sent in
 * another order than their changes were made, so a number that both change has to be read at that moment.
 */
export type Event = ServerEvent | (() => ServerEvent | undefined);

/** One open socket and whose it is. */
export interface Listener {
  readonly sessionId: string;
  readonly personId: string;
  readonly userId: string;
  readonly orgId: string;
  /** Somebody without an account, so that the ids above are empty. */
  readonly visitorId?: string;
  readonly homeUserId?: string | null;
  send(text: string): void;
  close(): void;
}

/** Sends events to everybody whom they concern. */
export class EventHub {
  private readonly listeners = new Set<Listener>();
  private readonly byPerson = new Map<string, Set<Listener>>();
  private readonly followers = new Set<(type: ServerEventType | 'SessionsEnded') => void>();

  /** `told` gives what one listener may know of an event. */
  constructor(private readonly told: (message: ServerEvent, listener: Listener) => ServerEvent | undefined) {}

  add(listener: Listener): () => void {
    const { personId } = listener;
    const own = this.byPerson.get(personId) ?? new Set();
    this.listeners.add(listener);
    this.byPerson.set(personId, own.add(listener));
    return () => {
      this.listeners.delete(listener);
      if (own.delete(listener) && own.size === 0) {
        this.byPerson.delete(personId);
      }
    };
  }

  /** Whether the person has an open connection, in whatever org. */
  isConnected(personId: string): boolean {
    return this.byPerson.has(personId);
  }

  /** The users who have at least one open connection in the org. */
  onlineUserIds(orgId: string): Set<string> {
    return new Set([...this.listeners].filter((one) => one.orgId === orgId).map((one) => one.userId));
  }

  /** Closes connections, for instance after their session has been revoked. */
  disconnect(isMeant: (listener: Listener) => boolean): void {
    [...this.listeners].filter(isMeant).forEach((listener) => listener.close());
    this.followers.forEach((follow) => follow('SessionsEnded'));
  }

  /** Lets another part of the service hear what kinds of things happen, once they are stored. */
  follow(follower: (type: ServerEventType | 'SessionsEnded') => void): void {
    this.followers.add(follower);
  }

  publish(audience: Audience, event: Event): void {
    const message = typeof event === 'function' ? event() : event;
    if (!message) {
      return;
    }
    this.followers.forEach((follow) => follow(message.type));
    const userIds = audience.userIds && new Set(audience.userIds);
    const uuid = randomUUID();
    const textOf = (told: ServerEvent) => JSON.stringify({ uuid, ...told });
    const text = textOf(message);
    const listeners = audience.personIds
      ? [...new Set(audience.personIds)].flatMap((personId) => [...(this.byPerson.get(personId) ?? [])])
      : this.listeners;
    for (const listener of listeners) {
      if (
        listener.visitorId === audience.visitorId &&
        (!audience.orgId || listener.orgId === audience.orgId) &&
        listener.orgId !== audience.exceptOrgId &&
        (!userIds || userIds.has(listener.userId)) &&
        (!audience.isMeant || audience.isMeant(listener))
      ) {
        const told = this.told(audience.instead?.(listener) ?? message, listener);
        if (told) {
          listener.send(told === message ? text : textOf(told));
        }
        if (audience.thenClose) {
          listener.close();
        }
      }
    }
  }
}

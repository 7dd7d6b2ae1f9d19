import type { PresenceStatus } from '@common/protocol/chat-enums';

import { inBackground } from '../core/background';
import { Database } from '../core/database';
import type { Work } from '../core/work';
import { EventHub, Listener } from '../realtime/event-hub';

declare module '../core/context' {
  interface ServiceContext {
    readonly presence: Presence;
  }
}

/** A page that reloads is back within this time, so its person doesn't count as offline meanwhile. */
const GRACE_MS = 1500;
/**
 * How many people are told of news in a millisecond. After a restart thousands come back at once, and telling each of
 * them of each other would take all the time.
 */
const TOLD_PER_MS = 4;

type Someone = Pick<Listener, 'userId' | 'orgId'>;

/**
 * Knows who is present: connected, and not "away" by their own choice. Changes are sent to everybody in the
 * org.
 */
export class Presence {
  /** Connected users, and those who have left less than `GRACE_MS` ago. */
  private readonly connected = new Set<string>();
  private readonly leaving = new Map<string, NodeJS.Timeout>();
  /** Users who have come or gone, by the org that is told of them after its pause. */
  private readonly untold = new Map<string, Set<string>>();

  constructor(
    private readonly db: Database,
    private readonly events: EventHub,
  ) {}

  /** Adds a live connection. The returned function removes it. */
  join(listener: Listener): () => void {
    const { userId, orgId } = listener;
    const leave = this.events.add(listener);
    clearTimeout(this.leaving.get(userId));
    this.leaving.delete(userId);
    if (!this.connected.has(userId)) {
      this.connected.add(userId);
      if (this.isActive(userId)) {
        this.announce(orgId, [userId]);
      }
    }
    return () => {
      leave();
      if (
        this.connected.has(userId) &&
        !this.leaving.has(userId) &&
        !this.events.onlineUserIds(orgId).has(userId)
      ) {
        this.leaving.set(
          userId,
          setTimeout(() => void inBackground(() => this.gone(listener)), GRACE_MS).unref(),
        );
      }
    };
  }

  isActive(userId: string): boolean {
    return (
      this.connected.has(userId) &&
      this.db.get<{ presence: PresenceStatus }>('SELECT presence FROM users WHERE id = ?', userId)
        ?.presence === 'Active'
    );
  }

  choose({ publish }: Pick<Work, 'publish'>, { userId, orgId }: Someone, presence: PresenceStatus): void {
    const wasActive = this.isActive(userId);
    this.db.run('UPDATE users SET presence = ? WHERE id = ?', presence, userId);
    const isActive = this.isActive(userId);
    if (isActive !== wasActive) {
      publish(
        { orgId },
        { type: 'InternalUserPresenceChanged', userId, presence: isActive ? 'Active' : 'Away' },
      );
    }
  }

  private gone({ userId, orgId }: Someone): void {
    this.leaving.delete(userId);
    this.connected.delete(userId);
    this.announce(orgId, [userId]);
  }

  /** Tells everybody in the org whether these users are present: at once, or after the pause since the last news. */
  private announce(orgId: string, userIds: readonly string[]): void {
    const untold = this.untold.get(orgId);
    if (untold) {
      userIds.forEach((userId) => untold.add(userId));
      return;
    }
    this.untold.set(orgId, new Set());
    setTimeout(
      () => void inBackground(() => this.endPause(orgId)),
      this.connected.size / TOLD_PER_MS,
    ).unref();
    const { connected, disconnected } = Object.groupBy(userIds, (userId) =>
      this.isActive(userId) ? 'connected' : 'disconnected',
    );
    this.events.publish(
      { orgId },
      {
        type: 'OrgInternalChatOnlineUsersUpdated',
        usersWhoConnected: connected,
        usersWhoDisconnected: disconnected,
      },
    );
  }

  private endPause(orgId: string): void {
    const untold = [...(this.untold.get(orgId) ?? [])];
    this.untold.delete(orgId);
    // When the service ends, nobody is left to be told.
    if (untold.length > 0 && this.events.onlineUserIds(orgId).size > 0) {
      this.announce(orgId, untold);
    }
  }
}

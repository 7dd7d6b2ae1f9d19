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

type Someone = Pick<Listener, 'userId' | 'orgId'>;

/**
 * Knows who is present: connected, and not "away" by their own choice. Changes are sent to everybody in the
 * org.
 */
export class Presence {
  /** Connected users, and those who have left less than `GRACE_MS` ago. */
  private readonly connected = new Set<string>();
  private readonly leaving = new Map<string, NodeJS.Timeout>();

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
        this.announce(orgId, { usersWhoConnected: [userId] });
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
    this.announce(orgId, { usersWhoDisconnected: [userId] });
  }

  private announce(
    orgId: string,
    change: { usersWhoConnected?: readonly string[]; usersWhoDisconnected?: readonly string[] },
  ): void {
    this.events.publish({ orgId }, { type: 'OrgInternalChatOnlineUsersUpdated', ...change });
  }
}

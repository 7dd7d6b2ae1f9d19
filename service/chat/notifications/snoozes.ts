import { inBackground } from '../../core/background';
import { ServiceContext } from '../../core/context';
import { ownWork, Work } from '../../core/work';
import { announceGlobalSettings } from './global-settings';

/** Ends each snooze on time, also those that were running when the service stopped. */
export class Snoozes {
  private readonly timers = new Map<string, NodeJS.Timeout>();

  constructor(private readonly context: ServiceContext) {
    for (const { user_id, snoozed_until } of context.db.all<{ user_id: string; snoozed_until: string }>(
      'SELECT user_id, snoozed_until FROM notification_settings WHERE snoozed_until IS NOT NULL',
    )) {
      this.arm(user_id, snoozed_until);
    }
  }

  start(work: Work, userId: string, minutes: number): void {
    const until = new Date(Date.now() + minutes * 60_000).toISOString();
    this.context.db.run(
      `INSERT INTO notification_settings (user_id, snoozed_until) VALUES (?, ?)
       ON CONFLICT (user_id) DO UPDATE SET snoozed_until = excluded.snoozed_until`,
      userId,
      until,
    );
    this.arm(userId, until);
    this.announce(work, userId, 'DoNotDisturbStarted');
  }

  end(work: Work, userId: string): void {
    clearTimeout(this.timers.get(userId));
    this.timers.delete(userId);
    if (
      this.context.db.run(
        'UPDATE notification_settings SET snoozed_until = NULL WHERE user_id = ? AND snoozed_until IS NOT NULL',
        userId,
      )
    ) {
      this.announce(work, userId, 'DoNotDisturbEnded');
    }
  }

  stop(): void {
    this.timers.forEach((timer) => clearTimeout(timer));
  }

  private arm(userId: string, until: string): void {
    clearTimeout(this.timers.get(userId));
    this.timers.set(
      userId,
      setTimeout(
        () => void inBackground(() => this.end(ownWork(this.context), userId)),
        Math.max(0, Date.parse(until) - Date.now()),
      ).unref(),
    );
  }

  /** Tells everybody in the org, because all of them see who isn't to be disturbed. */
  private announce(work: Work, userId: string, type: 'DoNotDisturbStarted' | 'DoNotDisturbEnded'): void {
    const user = work.context.db.get<{ org_id: string }>('SELECT org_id FROM users WHERE id = ?', userId);
    work.publish({ orgId: user?.org_id }, { type, userId });
    announceGlobalSettings(work, userId);
  }
}

import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ServiceBus } from '@client/core/bus/service-bus';

import { SnoozedRecipient } from './dnd-check.service';

/** What a person has decided about people who have snoozed. */
export const DndDecision = {
  Cancel: 'cancel',
  SendNormally: 'send_normally',
  ForceNotify: 'force_notify',
} as const;
export type DndDecision = (typeof DndDecision)[keyof typeof DndDecision];

const TTL_MS = 600_000;

interface Entry {
  readonly decision: DndDecision;
  readonly dndUserIds: ReadonlySet<string>;
  expiresAt: number;
}

/** Remembers decisions for a while, but only for exactly the same people. They end with the session. */
@Service()
export class DndDecisionCache {
  private readonly entries = new Map<string, Entry>();

  constructor() {
    inject(ServiceBus)
      .on('ResetData')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.clear());
  }

  /** Each use keeps the decision for another ten minutes. */
  getDecision(chatId: string, recipients: readonly SnoozedRecipient[]): DndDecision | undefined {
    const entry = this.entries.get(chatId);
    const isSame =
      entry?.dndUserIds.size === recipients.length &&
      recipients.every(({ userId }) => entry.dndUserIds.has(userId));
    if (!entry || !isSame || Date.now() >= entry.expiresAt) {
      this.entries.delete(chatId);
      return undefined;
    }
    entry.expiresAt = Date.now() + TTL_MS;
    return entry.decision;
  }

  setDecision(chatId: string, recipients: readonly SnoozedRecipient[], decision: DndDecision): void {
    this.entries.set(chatId, {
      decision,
      dndUserIds: new Set(recipients.map(({ userId }) => userId)),
      expiresAt: Date.now() + TTL_MS,
    });
  }

  clear(chatId?: string): void {
    if (chatId) {
      this.entries.delete(chatId);
    } else {
      this.entries.clear();
    }
  }
}

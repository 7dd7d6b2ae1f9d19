import { Service, inject } from '@angular/core';

import { LoggerService } from '../logging/logger.service';
import { SessionStore } from './session-store';

/** When to try again, counted from the first failure. */
const GRACE_RETRY_DELAYS_MS = [3000, 10_000, 25_000, 50_000, 90_000];

interface PendingRetry {
  readonly refreshToken: string;
  readonly firstFailedAt: number;
  readonly retry: (isLast: boolean) => Promise<unknown>;
  nextIndex: number;
  timer?: ReturnType<typeof setTimeout>;
}

/** Keeps trying to renew a session after the network has failed. */
@Service()
export class GraceRetries {
  private readonly store = inject(SessionStore);
  private readonly logger = inject(LoggerService);
  private pending: PendingRetry | undefined;

  /** Starts the retries. Further failures of the same session don't start them again. */
  start(refreshToken: string, retry: PendingRetry['retry']): void {
    if (this.pending?.refreshToken === refreshToken) {
      return;
    }
    this.stop();
    this.pending = { refreshToken, retry, firstFailedAt: Date.now(), nextIndex: 0 };
    this.schedule(this.pending);
  }

  stop(): void {
    clearTimeout(this.pending?.timer);
    this.pending = undefined;
  }

  private schedule(pending: PendingRetry): void {
    const delay = GRACE_RETRY_DELAYS_MS[pending.nextIndex++];
    if (delay === undefined) {
      this.logger.warn('[StytchAuthService] Refresh retries exhausted for the grace period');
      this.stop();
      return;
    }
    const wait = Math.max(0, pending.firstFailedAt + delay - Date.now());
    pending.timer = setTimeout(() => void this.run(pending), wait);
  }

  private async run(pending: PendingRetry): Promise<void> {
    if (!this.store.holdsSessionOf(pending.refreshToken)) {
      this.stop();
      return;
    }
    this.logger.debug('[StytchAuthService] Retrying token refresh within the grace period');
    await pending.retry(pending.nextIndex === GRACE_RETRY_DELAYS_MS.length).catch(() => undefined);
    if (this.pending === pending) {
      this.schedule(pending);
    }
  }
}

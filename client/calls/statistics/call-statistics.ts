/*
 * Asks the call for measurements of every other participant at a fixed interval and writes them to
 * the debug log, first summed up and then stream by stream. The isOn flag holds the wish to log,
 * and recording holds the timer that does it. Switching on starts the timer for the current call,
 * while follow starts it for a given call if the flag is on already.
 */
import { Service, inject, signal } from '@angular/core';
import { Subscription, exhaustMap, timer } from 'rxjs';

import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { LoggerService } from '@client/core/logging/logger.service';

import { Call } from '../port/call-port';
import { CallStore } from '../state/call-store';
import { aggregates, streamFigures } from './call-figures';

const INTERVAL_MS = 2000;

/** Logs how well pictures and sound get through, for as long as somebody wants to know. */
@Service()
export class CallStatistics {
  private readonly state = inject(CallStore).state;
  private readonly logger = inject(LoggerService);
  private readonly isOn = signal(false);
  private recording = new Subscription();

  /** Whether figures are being logged. It stays on from one call to the next. */
  readonly isRecordingStats = this.isOn.asReadonly();
  readonly canLogStats = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableCallStatsLogging);

  readonly startRecordingStats = (): void => {
    this.isOn.set(true);
    this.record(this.state.call());
  };

  readonly stopRecordingStats = (): void => {
    this.isOn.set(false);
    this.recording.unsubscribe();
  };

  /**
   * The result stops the timer when the caller is done with the call, but leaves the flag on, so
   * the next call followed is logged again. It looks up the recording only then, and so also ends
   * one that was started after follow.
   */
  follow(call: Call): Subscription {
    if (this.isOn()) {
      this.record(call);
    }
    return new Subscription(() => this.recording.unsubscribe());
  }

  /**
   * Ends the previous timer first, so two never run side by side. Without a call nothing new
   * starts.
   */
  private record(call: Call | undefined): void {
    this.recording.unsubscribe();
    if (call) {
      // The first round starts at once. A tick that comes while a round still waits for its
      // reports is skipped: a round of 5 s loses the ticks at 2 s and 4 s, and the next starts at
      // 6 s.
      this.recording = timer(0, INTERVAL_MS)
        .pipe(exhaustMap(() => this.log(call)))
        .subscribe();
    }
  }

  private async log(call: Call): Promise<void> {
    const others = this.state.participants().filter(({ isLocalParticipant }) => !isLocalParticipant);
    const figures = await Promise.all(
      others.map(async ({ sessionId, name }) => {
        // A failed report counts as no streams for that person. Unhandled, it would fail the whole
        // round and with it end the timer.
        const report = await call.getStats(sessionId).catch(() => undefined);
        return { name, streams: report ? streamFigures(report) : [] };
      }),
    );
    const { publisher, subscriber } = aggregates(figures.flatMap(({ streams }) => streams));
    this.logger.debug('[CallStats] publisher aggregate:', publisher);
    this.logger.debug('[CallStats] subscriber aggregate:', subscriber);
    for (const { name, streams } of figures) {
      streams.forEach((stream) => this.logger.debug(`[CallStats] ${name} stream stats: `, stream));
    }
  }
}

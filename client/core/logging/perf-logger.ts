import { Service, effect, inject } from '@angular/core';

import { FeatureFlag } from '../flags/feature-flag';
import { LaunchDarklyFacade } from '../flags/launch-darkly.facade';
import { LoggerService } from './logger.service';

const MAX_MARKS = 200;
/** A long task is logged with the marks that lie this close to it. */
const NEARBY_MS = 200;

interface Mark {
  readonly label: string;
  readonly ts: number;
}

/**
 * Notes when expensive work runs. While its flag is on, it logs each task that blocked the page, with the
 * work around it.
 */
@Service()
export class PerfLogger {
  private readonly logger = inject(LoggerService);
  private readonly enablePerfLogging = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnablePerfLogging);
  private marks: Mark[] = [];

  constructor() {
    effect((onCleanup) => {
      if (this.enablePerfLogging() && 'PerformanceObserver' in globalThis) {
        const observer = new PerformanceObserver((list) =>
          list.getEntries().forEach((task) => this.report(task)),
        );
        observer.observe({ entryTypes: ['longtask'] });
        onCleanup(() => observer.disconnect());
      }
    });
  }

  /** Runs the work and notes how long it took. */
  track<Result>(label: string, work: () => Result): Result {
    const start = performance.now();
    try {
      return work();
    } finally {
      const ts = performance.now();
      this.marks.push({ label: `${label} (${(ts - start).toFixed(1)}ms)`, ts });
      if (this.marks.length > MAX_MARKS) {
        this.marks.shift();
      }
    }
  }

  debug(message: string, ...details: unknown[]): void {
    if (this.enablePerfLogging()) {
      this.logger.debug(message, ...details);
    }
  }

  private report(entry: PerformanceEntry): void {
    const from = entry.startTime - NEARBY_MS;
    const to = entry.startTime + entry.duration + NEARBY_MS;
    const nearbyMarks = this.marks.filter(({ ts }) => ts >= from && ts <= to);
    this.logger.warn(`[LongTask] ${entry.duration.toFixed(1)}ms`, { entry, nearbyMarks });
  }
}

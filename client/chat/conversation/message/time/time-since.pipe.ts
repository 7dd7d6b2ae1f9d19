import { Pipe, PipeTransform } from '@angular/core';
import { Observable, interval, map, share, startWith } from 'rxjs';

import { TimeSinceStyle, timeSince } from './time-since';

/** How often the text is brought up to date: each minute, hour, day or week. */
export type TimeSinceInterval = 'm' | 'h' | 'd' | 'w';

const SECONDS: Readonly<Record<TimeSinceInterval, number>> = { m: 60, h: 3600, d: 86_400, w: 604_800 };

/** All texts with the same interval share one clock, which stops while nobody shows any. */
const clocks = new Map<TimeSinceInterval, Observable<number>>();

function clockOf(kind: TimeSinceInterval): Observable<number> {
  let clock = clocks.get(kind);
  if (!clock) {
    clock = interval(SECONDS[kind] * 1000).pipe(share());
    clocks.set(kind, clock);
  }
  return clock;
}

/** "5 minutes ago", kept up to date: `{{ time | halvioTimeSince | async }}`. */
@Pipe({ name: 'halvioTimeSince' })
export class TimeSincePipe implements PipeTransform {
  transform(
    time: Date | string | number | null | undefined,
    kind: TimeSinceInterval = 'm',
    style: TimeSinceStyle = 'compact',
    nowText?: string,
  ): Observable<string> {
    return clockOf(kind).pipe(
      startWith(0),
      map(() => timeSince(time, Date.now(), style, nowText)),
    );
  }
}

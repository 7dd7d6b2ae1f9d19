import { Service, computed, inject, signal } from '@angular/core';

import { DateUtils } from '@client/core/dates/date-utils';
import { TodayClock } from '@client/core/dates/today-clock';
import { DateRange } from '@client/ui-kit/date-time/date/date-range';
import { RangeTimes, timesOf } from '@client/ui-kit/date-time/date/range-times';
import { AuditPeriod, FileAuditAction } from '@common/protocol/audit-records';

export type AuditTab = 'SignIns' | 'Files';

export interface SignInsFilter {
  readonly searchText?: string;
  /** The days to show; the last ones if this is missing. */
  readonly range?: WholeRange;
}

export interface FilesFilter {
  readonly searchText: string;
  readonly actions: readonly FileAuditAction[];
  /** The place to show: all places of a kind, or one public channel. */
  readonly where?: string;
  readonly file?: AuditFileRef;
  /** The days to show; the last ones if this is missing. */
  readonly range?: WholeRange;
}

export interface AuditFileRef {
  readonly id: string;
  readonly name: string;
}

/** A range with both its ends. */
export interface WholeRange {
  readonly startDate: Date;
  readonly endDate: Date;
}

export const isWhole = (range: DateRange | undefined): range is WholeRange =>
  Boolean(range?.startDate && range.endDate);

/** The time from the beginning of the first day to the end of the last one, as the person's clock has it. */
export const periodOf = (range: WholeRange): AuditPeriod => timesOf(range) as Required<RangeTimes>;

const DAYS = 7;

const EVERYTHING: FilesFilter = { searchText: '', actions: [] };

/** What somebody has chosen to see of the audit. It outlasts the page, so that they find it again. */
@Service()
export class AuditViewState {
  readonly tab = signal<AuditTab | undefined>(undefined);
  readonly signInsFilter = signal<SignInsFilter>({});
  readonly filesFilter = signal(EVERYTHING);

  private readonly clock = inject(TodayClock);
  /** The last days up to today. They change at midnight, since the client stays open for days. */
  private readonly lastDays = computed((): WholeRange => {
    const endDate = this.clock.today();
    return { startDate: DateUtils.addDays(endDate, -DAYS), endDate };
  });

  rangeOf({ range }: SignInsFilter | FilesFilter): WholeRange {
    return range ?? this.lastDays();
  }

  reset(): void {
    this.tab.set(undefined);
    this.filesFilter.set(EVERYTHING);
  }

  showFileHistory(file: AuditFileRef): void {
    this.tab.set('Files');
    this.filesFilter.update((filter) => ({ ...filter, file }));
  }
}

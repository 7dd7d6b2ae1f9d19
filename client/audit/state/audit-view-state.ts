import { Service, WritableSignal, signal } from '@angular/core';

import { DateUtils } from '@client/core/dates/date-utils';
import { AuditPeriod, FileAuditAction } from '@client/core/records/audit-records';
import { DateRange } from '@client/ui-kit/date-time/date/date-range';
import { RangeTimes, timesOf } from '@client/ui-kit/date-time/date/range-times';

export type AuditTab = 'SignIns' | 'Files';

export interface SignInsFilter {
  readonly searchText?: string;
  readonly range: WholeRange;
}

export interface FilesFilter {
  readonly searchText: string;
  readonly actions: readonly FileAuditAction[];
  /** A kind of place, or one public channel. */
  readonly where?: string;
  readonly file?: AuditFileRef;
  readonly range: WholeRange;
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

/** Its whole local days. */
export const periodOf = (range: WholeRange): AuditPeriod => timesOf(range) as Required<RangeTimes>;

const DAYS = 7;

const lastDays = (): WholeRange => ({ startDate: DateUtils.getDateXDaysAgo(DAYS), endDate: new Date() });
const defaultFilesFilter = (): FilesFilter => ({ searchText: '', actions: [], range: lastDays() });

/** What somebody has chosen to see of the audit. It outlasts the page, so that they find it again. */
@Service()
export class AuditViewState {
  readonly tab = signal<AuditTab | undefined>(undefined);
  private signIns: WritableSignal<SignInsFilter> | undefined;
  private files: WritableSignal<FilesFilter> | undefined;

  // Created when somebody first looks. The client may have been open for days by then.
  get signInsFilter(): WritableSignal<SignInsFilter> {
    return (this.signIns ??= signal({ range: lastDays() }));
  }

  get filesFilter(): WritableSignal<FilesFilter> {
    return (this.files ??= signal(defaultFilesFilter()));
  }

  reset(): void {
    this.tab.set(undefined);
    this.files = undefined;
  }

  showFileHistory(file: AuditFileRef): void {
    this.tab.set('Files');
    this.filesFilter.update((filter) => ({ ...filter, file }));
  }
}

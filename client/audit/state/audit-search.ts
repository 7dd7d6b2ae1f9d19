import { DestroyRef, WritableSignal, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl } from '@angular/forms';
import { debounceTime } from 'rxjs';

import { DateRange } from '@client/ui-kit/date-time/date/date-range';
import { TableSort } from '@client/ui-kit/table/table-config';
import { AuditPeriod } from '@common/protocol/audit-records';

import { AuditCriteria, AuditList, sortedBy } from './audit-list';
import { AuditViewState, SignInsFilter, isWhole, periodOf } from './audit-view-state';

const TYPING_PAUSE_MS = 300;

/**
 * What a page of the audit looks for. The list is read whenever that changes, as long as the page is there. Create it
 * in a field of the page: it uses `inject`.
 */
export class AuditSearch<Entry extends { readonly auditEventId: string }, Filter extends AuditPeriod> {
  private readonly view = inject(AuditViewState);
  /** The field for a text. The list follows when the person pauses. */
  readonly text: FormControl<string>;
  readonly range = computed(() => this.view.rangeOf(this.chosen()));
  readonly period = computed((): AuditPeriod => periodOf(this.range()), { equal: sameContent });
  readonly sort = signal<TableSort>({ sortProperty: 'eventDateTime', sortDirection: 'desc' });

  constructor(
    readonly list: AuditList<Entry, Filter>,
    private readonly chosen: WritableSignal<SignInsFilter>,
    filterOf: (period: AuditPeriod) => Filter,
  ) {
    this.text = new FormControl(untracked(chosen).searchText ?? '', { nonNullable: true });
    this.text.valueChanges
      .pipe(debounceTime(TYPING_PAUSE_MS), takeUntilDestroyed())
      .subscribe((searchText) => chosen.update((filter) => ({ ...filter, searchText })));
    const criteria = computed(
      (): AuditCriteria<Filter> => ({
        filter: filterOf(this.period()),
        sortBy: sortedBy(this.sort().sortProperty, this.sort()),
      }),
      { equal: sameContent },
    );
    effect(() => {
      const wanted = criteria();
      untracked(() => list.search(wanted));
    });
    inject(DestroyRef).onDestroy(() => list.close());
  }

  setRange(range: DateRange | undefined): void {
    if (isWhole(range)) {
      this.chosen.update((filter) => ({ ...filter, range }));
    }
  }
}

/** Whether two values say the same. They are built anew each time something about them is touched. */
const sameContent = (a: unknown, b: unknown): boolean => JSON.stringify(a) === JSON.stringify(b);

import { DestroyRef, Signal, WritableSignal, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl } from '@angular/forms';
import { debounceTime } from 'rxjs';

import { AuditPeriod } from '@common/protocol/audit-records';

import { AuditCriteria, AuditList } from './audit-list';

const TYPING_PAUSE_MS = 300;

/** Reads the list whenever other entries are wanted, as long as the component is there. Call it in a constructor. */
export function followCriteria<Entry extends { readonly auditEventId: string }, Filter extends AuditPeriod>(
  list: AuditList<Entry, Filter>,
  criteria: Signal<AuditCriteria<Filter>>,
): void {
  effect(() => {
    const wanted = criteria();
    untracked(() => list.search(wanted));
  });
  inject(DestroyRef).onDestroy(() => list.close());
}

/** A field for the text of a filter, which changes when the person pauses. Create it in a field of the component. */
export function searchField<Filter extends { readonly searchText?: string }>(
  filter: WritableSignal<Filter>,
): FormControl<string> {
  const field = new FormControl(untracked(filter).searchText ?? '', { nonNullable: true });
  field.valueChanges
    .pipe(debounceTime(TYPING_PAUSE_MS), takeUntilDestroyed())
    .subscribe((searchText) => filter.update((before) => ({ ...before, searchText })));
  return field;
}

/** Whether two criteria say the same. They are built anew each time something about them is touched. */
export const sameContent = (a: unknown, b: unknown): boolean => JSON.stringify(a) === JSON.stringify(b);

import { DestroyRef, computed, inject, signal, untracked } from '@angular/core';

import { Generation } from '@client/core/facade/generation';
import { PagedLoader } from '@client/core/facade/paged-loader';
import { TableSort } from '@client/ui-kit/table/table-config';
import { AuditPeriod, AuditSearchRequest } from '@common/protocol/audit-records';

const PAGE_SIZE = 100;

export type AuditCriteria<Filter extends AuditPeriod> = Pick<AuditSearchRequest<Filter>, 'filter' | 'sortBy'>;

interface Page<Entry> {
  readonly number: number;
  readonly entries: readonly Entry[];
}

interface Log<Entry, Filter extends AuditPeriod> {
  readonly read: (request: AuditSearchRequest<Filter>) => Promise<readonly Entry[]>;
  readonly failure: string;
}

/** A log that is read page by page, as long as somebody looks at it. Create it in a field: it uses `inject`. */
export class AuditList<Entry extends { readonly auditEventId: string }, Filter extends AuditPeriod> {
  private readonly held = signal<ReadonlyMap<string, Entry>>(new Map());
  readonly entries = computed(() => [...this.held().values()]);
  private readonly criteria = signal<AuditCriteria<Filter> | undefined>(undefined);
  private readonly pages: PagedLoader<Page<Entry>, number>;

  constructor({ read, failure }: Log<Entry, Filter>, generation: Generation) {
    this.pages = new PagedLoader(
      {
        failure,
        isShown: () => untracked(this.criteria) !== undefined,
        read: async (number = 1) => {
          const criteria = untracked(this.criteria) as AuditCriteria<Filter>;
          const entries = await read({ take: PAGE_SIZE, skip: (number - 1) * PAGE_SIZE, ...criteria });
          return { number, entries };
        },
        nextOf: ({ number, entries }) => (entries.length < PAGE_SIZE ? undefined : number + 1),
        // A page can begin with the last entries of the one before, since new events move them on.
        write: ({ entries }, isFirst) =>
          this.held.update(
            (held) =>
              new Map([
                ...(isFirst ? [] : held),
                ...entries.map((entry) => [entry.auditEventId, entry] as const),
              ]),
          ),
      },
      generation,
    );
    inject(DestroyRef).onDestroy(
      generation.follow({ onReset: () => this.held.set(new Map()), onReload: () => undefined }),
    );
  }

  readonly status = (): ReturnType<PagedLoader<never, never>['status']> => this.pages.status();
  /**
   * Whether the list is on its way. That is also true before the first request, when nobody knows yet whether it is
   * empty.
   */
  readonly isLoading = (): boolean => this.status() !== 'there' && this.status() !== 'failed';

  /** Begins a new list. What is still on its way to the old one doesn't count. */
  search(criteria: AuditCriteria<Filter>): void {
    this.criteria.set(criteria);
    this.held.set(new Map());
    void this.pages.restart();
  }

  readonly loadMore = (): void => void this.pages.loadMore();
  readonly retry = this.loadMore;

  /** Called when nobody looks at the list any more. */
  close(): void {
    this.criteria.set(undefined);
    this.pages.forget();
  }
}

/** The order in the form that the service takes: its names of columns begin with a capital. */
export const sortedBy = (column: string, { sortDirection }: TableSort): AuditSearchRequest['sortBy'] => [
  {
    columnName: column.charAt(0).toUpperCase() + column.slice(1),
    direction: sortDirection === 'asc' ? 'ascending' : 'descending',
  },
];

import { DestroyRef, computed, inject, signal, untracked } from '@angular/core';

import { Generation } from './generation';
import { LoadStatus, Loader, Reading } from './loader';

/** How a store reads a list that comes page by page. */
export interface PagedReading<Page, Cursor> extends Pick<Reading<'', Page>, 'failure'> {
  /** Reads the page at the cursor; without one the first page. */
  readonly read: (cursor: Cursor | undefined) => Promise<Page>;
  /** The cursor of the next page; nothing after the last one. */
  readonly nextOf: (page: Page) => Cursor | undefined;
  /** Writes a page into the store. The first one replaces everything that was there. */
  readonly write: (page: Page, isFirst: boolean) => void;
  readonly isShown?: () => boolean;
}

/** Loads a list page by page. After an outage it starts again with the first page. */
export class PagedLoader<Page, Cursor> {
  private readonly loader: Loader<'', Page>;
  private readonly cursor = signal<Cursor | undefined>(undefined);
  private readonly more = signal(true);
  readonly hasMore = this.more.asReadonly();
  /**
   * Whether the next page to load is the first one. After an outage this is true while the old list still
   * shows.
   */
  readonly isAtStart = computed(() => this.more() && this.cursor() === undefined);
  readonly status = (): LoadStatus => this.loader.status();

  constructor(reading: PagedReading<Page, Cursor>, generation: Generation) {
    const begin = () => this.begin();
    // Registered before its loader, so that the cursor is back at the start when the loader reads again.
    inject(DestroyRef).onDestroy(generation.follow({ onReset: begin, onReload: begin }));
    this.loader = new Loader<'', Page>(
      {
        failure: reading.failure,
        isShown: reading.isShown,
        read: () => reading.read(this.cursor()),
        write: (page) => {
          const isFirst = this.cursor() === undefined;
          const next = reading.nextOf(page);
          this.cursor.set(next);
          this.more.set(next !== undefined);
          reading.write(page, isFirst);
        },
      },
      generation,
    );
  }

  /** Loads the first page unless it is loaded already. */
  readonly load = (): Promise<void> => this.loader.load();

  readonly loadMore = async (): Promise<void> => {
    if (untracked(this.more)) {
      await this.loader.refreshOrJoin();
    }
  };

  /** Call this after an event has changed the list: a page on its way may be older. */
  readonly changed = (): void => this.loader.changed();

  /** Starts again with the first page, because the list itself is another one now. */
  readonly restart = (): Promise<void> => {
    this.forget();
    return this.loadMore();
  };

  /** Returns to the state before the first page. An answer that is still on its way is dropped. */
  forget(): void {
    this.loader.forget();
    this.begin();
  }

  private begin(): void {
    this.cursor.set(undefined);
    this.more.set(true);
  }
}

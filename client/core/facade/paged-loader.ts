import { DestroyRef, inject, signal, untracked } from '@angular/core';

import { Generation } from './generation';
import { LoadStatus, Loader, Reading } from './loader';

/** How a store reads a list that comes page by page. */
export interface PagedReading<Page, Cursor> extends Pick<Reading<'', Page>, 'failure'> {
  /** Without a cursor it is the first page. */
  readonly read: (cursor: Cursor | undefined) => Promise<Page>;
  /** Where the next page begins; nothing after the last one. */
  readonly nextOf: (page: Page) => Cursor | undefined;
  /** The first page takes the place of all that was there. */
  readonly write: (page: Page, isFirst: boolean) => void;
  readonly isShown?: () => boolean;
}

/** A loader that knows its next page. After an outage the list begins anew. */
export class PagedLoader<Page, Cursor> {
  private readonly loader: Loader<'', Page>;
  private cursor: Cursor | undefined;
  private readonly more = signal(true);
  readonly hasMore = this.more.asReadonly();
  readonly status = (): LoadStatus => this.loader.status();

  constructor(reading: PagedReading<Page, Cursor>, generation: Generation) {
    const begin = () => {
      this.cursor = undefined;
      this.more.set(true);
    };
    // Before its loader, which reads at once what is on screen.
    inject(DestroyRef).onDestroy(generation.follow({ onReset: begin, onReload: begin }));
    this.loader = new Loader<'', Page>(
      {
        failure: reading.failure,
        isShown: reading.isShown,
        read: () => reading.read(this.cursor),
        write: (page) => {
          const isFirst = this.cursor === undefined;
          this.cursor = reading.nextOf(page);
          this.more.set(this.cursor !== undefined);
          reading.write(page, isFirst);
        },
      },
      generation,
    );
  }

  readonly loadMore = async (): Promise<void> => {
    if (untracked(this.more)) {
      await this.loader.renew();
    }
  };

  /** An event has changed the list: a page on its way may not know of it. */
  readonly changed = (): void => this.loader.changed();

  /** From the first page on: the list is another one now. */
  readonly restart = (): Promise<void> => {
    this.loader.forget();
    this.cursor = undefined;
    this.more.set(true);
    return this.loadMore();
  };
}

import { signal } from '@angular/core';

import { GiphyGif } from './gif';
import { GiphyList } from './giphy-api.service';

interface ResultSet {
  readonly gifs: readonly GiphyGif[];
  /** The number of records that have come so far. */
  readonly offset: number;
  readonly hasMore: boolean;
  readonly isLoading?: boolean;
  readonly hasFailed?: boolean;
}

type ReadPage = (offset: number) => Promise<GiphyList>;

const EMPTY: ResultSet = { gifs: [], offset: 0, hasMore: true };

/** One list of the GIF service, read page by page. Only its newest request counts. */
export class GifPages {
  private readonly set = signal(EMPTY);
  readonly state = this.set.asReadonly();
  private read: ReadPage | undefined;
  /** The pages to which the newest request adds one. */
  private before = EMPTY;
  private newest = 0;

  /** Begins another list. Until its first page has come, `before` is shown. */
  start(read: ReadPage, before = EMPTY): Promise<void> {
    this.read = read;
    this.set.set(before);
    return this.load(EMPTY);
  }

  /** Begins the list anew, but keeps showing what it has. */
  refresh(read: ReadPage): Promise<void> {
    return this.start(read, this.set());
  }

  /** Loads the next page, or the one again that couldn't be loaded. */
  async more(): Promise<void> {
    const { hasMore, isLoading, hasFailed } = this.set();
    if (hasFailed || (hasMore && !isLoading)) {
      await this.load(hasFailed ? this.before : this.set());
    }
  }

  clear(): void {
    this.newest++;
    this.read = undefined;
    this.set.set(EMPTY);
  }

  private async load(before: ResultSet): Promise<void> {
    const request = ++this.newest;
    this.before = before;
    this.set.update((shown) => ({ ...shown, isLoading: true, hasFailed: false }));
    const page = await this.read?.(before.offset).catch(() => undefined);
    if (request === this.newest) {
      this.set.update((shown) =>
        page ? withPage(before, page) : { ...shown, isLoading: false, hasFailed: true },
      );
    }
  }
}

/** The service sometimes repeats a GIF on the next page, and some have no film. */
function withPage({ gifs, offset: start }: ResultSet, { data, pagination }: GiphyList): ResultSet {
  const known = new Set(gifs.map(({ id }) => id));
  const added = data.filter(
    ({ id, images }) => images.downsized_small?.mp4 && !known.has(id) && known.add(id),
  );
  const offset = start + data.length;
  return { gifs: [...gifs, ...added], offset, hasMore: data.length > 0 && offset < pagination.total_count };
}

/*
 * Holds two separately paged lists, trending and found, and exposes whichever one is active. The
 * normalized search term decides: as long as it is empty, the public signals read from trending,
 * otherwise from found. Loading more goes to the active list too.
 */
import { Service, computed, inject, signal } from '@angular/core';

import { GifFilms } from './gif-films';
import { GifPages } from './gif-pages';
import { GiphyApiService } from './giphy-api.service';

const PAGE_SIZE = 9;

/**
 * Makes " Cats " and "cats" the same search.
 */
const termOf = (text: string) => text.trim().toLowerCase();

/** The GIFs that the picker shows: those that are popular now, or those that were found. */
@Service()
export class GiphyFacade {
  private readonly api = inject(GiphyApiService);
  readonly contentRating = inject(GifFilms).contentRating;

  private readonly trending = new GifPages();
  private readonly found = new GifPages();
  private readonly term = signal('');
  /** Empty as long as nothing is searched. */
  readonly searchTerm = this.term.asReadonly();
  readonly isSearchMode = computed(() => this.term() !== '');

  private readonly active = computed(() => (this.isSearchMode() ? this.found : this.trending));
  readonly gifs = computed(() => this.active().state().gifs);
  readonly hasMore = computed(() => this.active().state().hasMore);
  readonly isLoading = computed(() => this.active().state().isLoading ?? false);
  readonly hasFailed = computed(() => this.active().state().hasFailed ?? false);

  loadTrending(): Promise<void> {
    // Read once per load, so that each offset requested through this function uses the same
    // rating.
    const rating = this.contentRating();
    return this.trending.refresh((offset) => this.api.trending(PAGE_SIZE, offset, rating));
  }

  isSearchedFor(text: string): boolean {
    return termOf(text) === this.term();
  }

  async search(text: string): Promise<void> {
    const term = termOf(text);
    if (!term) {
      this.clearSearch();
      return;
    }
    const rating = this.contentRating();
    // Set before the request, so that the view switches to the found list at once and
    // isSearchedFor already answers for the new term.
    this.term.set(term);
    await this.found.start((offset) => this.api.search(term, PAGE_SIZE, offset, rating));
  }

  /** Loads the next GIFs. This also tries again after a failure. */
  loadMore(): Promise<void> {
    return this.active().more();
  }

  clearSearch(): void {
    // An empty term makes trending the active list again, with the pages it had.
    this.term.set('');
    this.found.clear();
  }
}

/*
 * Turns the typed filter text into search results in the shared library state. Each change updates
 * the state at once and then passes through a debounced stream, which starts the request after a
 * pause. Since answers can arrive out of order, a result is stored only if it still fits the
 * newest round and the current text. Files that are found also go into the file store.
 */
import { computed, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { SignalState, patchState } from '@ngrx/signals';
import { Subject, debounceTime } from 'rxjs';

import { Generation } from '@client/core/facade/generation';
import { LoggerService } from '@client/core/logging/logger.service';
import { BrowserWindowService } from '@client/core/window/browser-window.service';
import { LibraryFileStore } from '@client/files/library-store/library-file-store';
import { LibrarySearchResults } from '@common/protocol/library-records';

import { LibraryApi } from '../api/library-api';
import { OrgLibraryState } from './library-state';

const PAUSE_MS = 250;
const MOST_RESULTS = 100;

/** Finds files and folders in the whole library by what is typed into the filter. Create it in a field. */
export class LibrarySearch {
  private readonly api = inject(LibraryApi);
  private readonly fileStore = inject(LibraryFileStore);
  private readonly logger = inject(LoggerService);
  private readonly isOnline = inject(BrowserWindowService).isOnline;

  private readonly texts = new Subject<string>();
  /**
   * Marks the latest round by object identity, as two rounds may search for the same text.
   */
  private newest: object | undefined;

  readonly text = computed(() => this.state.filterText().trim());
  readonly isFiltering = computed(() => this.text() !== '');

  constructor(
    private readonly state: SignalState<OrgLibraryState>,
    private readonly generation: Generation,
  ) {
    // `takeUntilDestroyed()` without an argument needs an injection context, which is why this
    // object must be created in a field or constructor.
    this.texts.pipe(debounceTime(PAUSE_MS), takeUntilDestroyed()).subscribe((text) => void this.run(text));
  }

  readonly setFilterText = (filterText: string): void => {
    const hasText = filterText.trim() !== '';
    // Keeps the previous results on screen while the next ones are on their way.
    patchState(this.state, {
      filterText,
      searchState: hasText ? 'Loading' : 'Idle',
      ...(!hasText && { searchResults: null }),
    });
    // An empty text is sent too: it replaces one that still waits in the pause, and `run` then
    // ignores it.
    this.texts.next(filterText.trim());
  };

  readonly clearFilter = (): void => {
    if (untracked(this.state.filterText) !== '') {
      this.setFilterText('');
    }
  };

  /** Searches once more, since the library has changed. */
  readonly repeat = (): void => {
    // Goes through the same pause, so several changes within 250 ms lead to one search. The state
    // isn't set to 'Loading', and the old results stay visible.
    if (untracked(this.isFiltering)) {
      this.texts.next(untracked(this.text));
    }
  };

  /** Searches for screens that show the results themselves. */
  readonly search = async (text: string): Promise<LibrarySearchResults> => {
    const belongs = this.generation.ofCommand();
    const found = await this.api.searchLibrary(text, MOST_RESULTS);
    // The caller gets the results in either case, but an answer from an earlier generation must
    // not fill the store.
    if (belongs()) {
      found.results.forEach(
        (result) => result.itemType === 'File' && this.fileStore.seedFromViews([result.file], result.path),
      );
    }
    return found;
  };

  private async run(text: string): Promise<void> {
    if (text === '' || text !== untracked(this.text)) {
      return;
    }
    if (!untracked(this.isOnline)) {
      // The search is repeated as soon as the connection is back.
      patchState(this.state, { searchResults: null, searchState: 'Error' });
      return;
    }
    const belongs = this.generation.ofCommand();
    const round = {};
    this.newest = round;
    // The text is compared as well, because a new round begins only after the pause. If 'ab' is
    // under way and 'abc' is typed, `newest` is still the round of 'ab' for 250 ms.
    const isWanted = () => belongs() && this.newest === round && untracked(this.text) === text;
    try {
      const searchResults = await this.search(text);
      if (isWanted()) {
        patchState(this.state, { searchResults, searchState: 'Loaded' });
      }
    } catch (error) {
      this.logger.error('[OrgLibraryFacade] Search failed', error);
      if (isWanted()) {
        patchState(this.state, { searchResults: null, searchState: 'Error' });
      }
    }
  }
}

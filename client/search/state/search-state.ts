import { Injector, Service, computed, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { patchState } from '@ngrx/signals';

import { goneBy } from '@client/chat/store/chats/gone-chats';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { SearchApi } from '@client/core/api/chat/search-api';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Commands } from '@client/core/facade/commands';
import { LoadStatus } from '@client/core/facade/loader';
import { PagedLoader } from '@client/core/facade/paged-loader';
import { ServerEvents } from '@client/core/socket/server-events';
import { waitUntil } from '@client/core/utils/async/wait-until';
import { LibraryFileStore } from '@client/files/library-store/library-file-store';
import { LibraryFileStatus } from '@common/protocol/library-records';
import { RecentSearch, SearchResultsPage } from '@common/protocol/search-records';

import { Found, FoundLists, NOTHING_FOUND, withPage, withoutGone } from './found';
import { ChosenFilter, EMPTY_FILTER, PAGE_SIZE, SearchMode, requestOf } from './search-filter';

const LONGEST_START_MS = 10_000;

interface SearchData extends FoundLists {
  readonly filter: ChosenFilter;
  readonly mode: SearchMode;
}

interface NumberedPage extends SearchResultsPage {
  /** The number of the next page, if there is one. */
  readonly next: number | undefined;
}

/** What somebody searches for, what was found, and what they looked for before. It outlasts the search page. */
@Service()
export class SearchState extends BaseFacade<SearchData> {
  private readonly api = inject(SearchApi);
  private readonly chats = inject(HalvioFacade);
  private readonly commands = new Commands(this.generation);
  private readonly library = inject(LibraryFileStore);
  private readonly router = inject(Router);
  private readonly injector = inject(Injector);

  readonly state = this.initState({
    filter: EMPTY_FILTER,
    mode: 'messages',
    messages: NOTHING_FOUND,
    files: NOTHING_FOUND,
    recent: { searches: [], sentFiles: [], receivedFiles: [], mentions: [] },
  });

  readonly searchFilter = this.state.filter;
  readonly searchMode = this.state.mode;
  readonly searchIsActive = computed(() => this.searchFilter().searchText !== '');
  readonly searchResults = computed(() => this.stillOpen(this.state[this.searchMode()]().results));
  readonly messageSearchResultCount = this.state.messages.totalCount;
  readonly fileSearchResultCount = this.state.files.totalCount;

  readonly myRecentSearches = this.state.recent.searches;
  readonly myRecentFiles = computed(() => this.stillOpen(this.state.recent.sentFiles()));
  readonly recentFilesSharedWithMe = computed(() => this.stillOpen(this.state.recent.receivedFiles()));
  readonly recentMentions = this.state.recent.mentions;

  /** Whether the search page is open. Only then its lists are read again after an outage. */
  private isOpen = false;
  private readonly pages = { messages: this.pagesOf('messages'), files: this.pagesOf('files') };
  private readonly recents = this.loader<'', FoundLists['recent']>({
    read: () => this.api.getSearchHistory(),
    write: (recent) => {
      this.followLinks([...recent.sentFiles, ...recent.receivedFiles]);
      patchState(this.state, { recent });
    },
    isShown: () => this.isOpen && !this.searchIsActive(),
    failure: 'There was an error loading recent searches and files.',
  });
  readonly recentStatus = (): LoadStatus => this.recents.status();
  readonly reloadRecents = this.recents.refreshOrJoin;

  constructor() {
    super();
    const forgetAttachment = (gone: { readonly messageId: string; readonly chatFileId: string }) =>
      this.forget(
        ({ chatFile, libraryFile, messageId }) =>
          messageId === gone.messageId && (chatFile?.id ?? libraryFile?.libraryFileId) === gone.chatFileId,
      );
    inject(ServerEvents).on({
      MessageAttachmentRemoved: forgetAttachment,
      MessageAttachmentChanged: forgetAttachment,
      TeamChatMessageDeleted: (gone) => this.forget(({ messageId }) => messageId === gone.messageId),
    });
    this.chats.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      const isGone = goneBy(event);
      if (isGone) {
        this.forget(({ channelId: id }) => isGone(this.chats.channelMap().get(id) ?? { id }));
      }
    });
  }

  override initData(): void {
    if (this.isOpen) {
      this.runAgain();
    }
  }

  /** Brings the page up to date when it opens. Returns the function to call when it closes. */
  open(): () => void {
    this.isOpen = true;
    // A search that was begun elsewhere may still be on its way.
    if (this.statusOf(this.searchMode()) !== 'loading') {
      this.runAgain();
    }
    return () => (this.isOpen = false);
  }

  statusOf(mode: SearchMode): LoadStatus {
    return this.pages[mode].status();
  }

  /** Whether nothing of the current search has arrived yet for this kind. */
  isAtStart(mode: SearchMode): boolean {
    return this.pages[mode].isAtStart();
  }

  hasMore(mode: SearchMode): boolean {
    return this.pages[mode].hasMore();
  }

  readonly getNextPage = (): Promise<void> => this.pages[this.searchMode()].loadMore();

  /** Searches with another filter. Answers to the former one no longer count. */
  updateFilters(filter: ChosenFilter): void {
    patchState(this.state, { filter });
    this.runAgain();
  }

  updateSearchMode(mode: SearchMode): void {
    patchState(this.state, { mode });
  }

  /** Shows the files of the whole org that match a text. */
  openWithQuery(text: string): void {
    this.updateSearchMode('files');
    this.updateFilters({ ...EMPTY_FILTER, searchText: text, includeDms: false });
    void this.router.navigate(['/search']);
  }

  async removeRecentSearch({ id }: RecentSearch): Promise<void> {
    await this.removeSearches(
      () => this.api.removeSearchHistoryItem(id),
      'Recent search removed successfully.',
      (search) => search.id !== id,
    );
  }

  async removeAllRecentSearches(): Promise<void> {
    await this.removeSearches(
      () => this.api.clearSearchHistory(),
      'Recent searches cleared successfully.',
      () => false,
    );
  }

  /** A toast tells of the outcome. */
  private async removeSearches(
    send: () => Promise<unknown>,
    success: string,
    stays: (search: RecentSearch) => boolean,
  ): Promise<void> {
    await this.commands.works({
      send,
      done: () => {
        patchState(this.state, ({ recent }) => ({
          recent: { ...recent, searches: recent.searches.filter(stays) },
        }));
        this.recents.changed();
      },
      success,
      failure: 'There was an error clearing recent searches.',
    });
  }

  private runAgain(): void {
    patchState(this.state, { messages: NOTHING_FOUND, files: NOTHING_FOUND });
    for (const pages of [this.pages.messages, this.pages.files]) {
      if (this.searchIsActive()) {
        void pages.restart();
      } else {
        pages.forget();
      }
    }
    if (!this.searchIsActive()) {
      void this.recents.refresh();
    }
  }

  private pagesOf(mode: SearchMode): PagedLoader<NumberedPage, number> {
    return new PagedLoader<NumberedPage, number>(
      {
        read: (page = 1) => this.readPage(mode, page),
        nextOf: ({ next }) => next,
        write: (page, isFirst) => {
          this.followLinks(page.results);
          patchState(this.state, (state) => ({
            [mode]: withPage(isFirst ? NOTHING_FOUND : state[mode], page),
          }));
        },
        isShown: () => this.isOpen && this.searchIsActive(),
        failure: 'There was an error loading search results.',
      },
      this.generation,
    );
  }

  private async readPage(mode: SearchMode, page: number): Promise<NumberedPage> {
    const filter = this.searchFilter();
    await waitUntil(this.chats.hasLoadedChannels, LONGEST_START_MS, this.injector);
    const skip = page === 1 ? 0 : (page - 1) * PAGE_SIZE - this.state[mode].removed();
    const spaceIds = this.chats.spaces().map(({ id }) => id);
    const request = requestOf(filter, skip, spaceIds);
    const answer = await (mode === 'files'
      ? this.api.searchFiles(request)
      : this.api.searchMessages(request));
    const isLast = !answer.results.length || skip + PAGE_SIZE >= answer.totalCount;
    return { ...answer, next: isLast ? undefined : page + 1 };
  }

  /** Lets the store of library files keep those up to date that were found in messages. */
  private followLinks(found: readonly Pick<Found, 'libraryFile'>[]): void {
    this.library.seed(
      found.flatMap(({ libraryFile }) => libraryFile ?? []),
      { linked: true },
    );
  }

  /** Leaves out what links to files of the library that were deleted since, or that the person may no longer see. */
  private stillOpen<File extends Pick<Found, 'libraryFile'>>(found: readonly File[]): readonly File[] {
    const entries = this.library.fileMap();
    return found.filter(({ libraryFile }) => {
      const now = entries.get(libraryFile?.libraryFileId ?? '');
      return !now || now.status === LibraryFileStatus.Available;
    });
  }

  private forget(isGone: (found: Found) => boolean): void {
    patchState(this.state, (state) => withoutGone(state, isGone));
    // Makes answers on their way outdated, since they may still contain what is gone.
    [this.pages.messages, this.pages.files, this.recents].forEach((loader) => loader.changed());
  }
}

import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, ElementRef, computed, effect, inject, signal, untracked, viewChild } from '@angular/core';

import { MessageSkeletonComponent } from '@client/chat/conversation/list/message-skeleton.component';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { Search } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { NextPageComponent } from '@client/ui-kit/loader/next-page.component';
import { ScrollBarRoomDirective } from '@client/ui-kit/scroll/scroll-bar-room.directive';
import { TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';
import { SearchResult } from '@common/protocol/search-records';

import { excerptOf, termsOf } from '../rows/excerpt';
import { SearchFileComponent } from '../rows/search-file.component';
import { SearchMessageComponent } from '../rows/search-message.component';
import { SearchMode } from '../state/search-filter';
import { SearchState } from '../state/search-state';

const ROW_HEIGHT = { messages: 122, files: 108 };
/** The next page is asked for when less than this remains below the view, in pixels. */
const EDGE = 150;

/** What was found, in one list for messages and one for files. More is loaded while the view isn't full. */
@Component({
  selector: 'halvio-search-results',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    LoadStateComponent,
    NextPageComponent,
    MessageSkeletonComponent,
    ScrollBarRoomDirective,
    SearchFileComponent,
    SearchMessageComponent,
    TabGroupComponent,
  ],
  templateUrl: './search-results.component.html',
  styleUrl: './search-results.component.scss',
})
export class SearchResultsComponent {
  private readonly data = inject(HalvioDataState);
  private readonly state = inject(SearchState);

  protected readonly icons = { Search };
  protected readonly mode = this.state.searchMode;
  protected readonly searchText = computed(() => this.state.searchFilter().searchText);
  protected readonly tabs = computed(() => [
    { alias: 'messages', label: `Messages${this.countOf('messages')}` },
    { alias: 'files', label: `Files${this.countOf('files')}` },
  ]);
  protected readonly rowHeight = computed(() => ROW_HEIGHT[this.mode()]);

  /** Chats that couldn't be loaded. Results from them can't be shown. */
  private readonly missingChats = signal<ReadonlySet<string>>(new Set());
  private readonly unknownChats = computed(() => {
    const [chats, missing] = [this.data.channelMap(), this.missingChats()];
    const ids = this.state.searchResults().map(({ channelId }) => channelId);
    return [...new Set(ids)].filter((id) => !chats.has(id) && !missing.has(id));
  });
  protected readonly rows = computed(() => {
    const chats = this.data.channelMap();
    return this.state
      .searchResults()
      .filter(({ channelId }) => chats.has(channelId))
      .map(toRow);
  });

  private readonly status = computed(() => this.state.statusOf(this.mode()));
  private readonly isAtStart = computed(() => this.state.isAtStart(this.mode()));
  protected readonly hasFailed = computed(() => this.status() === 'failed');
  protected readonly isLoading = computed(() => this.status() === 'loading');
  /** Whether nothing can be shown yet, because no page has come or the chats of its results are missing. */
  protected readonly isWaiting = computed(
    () => !this.rows().length && (this.isLoading() || this.unknownChats().length > 0),
  );

  /** The text that is read out while the person still types. If nothing was found, the list itself says so. */
  protected readonly found = computed(() => {
    const count = this.rows().length ? this.countOf(this.mode()) : '';
    return count && this.tabs().find(({ alias }) => alias === this.mode())?.label;
  });

  private readonly viewport = viewChild(CdkVirtualScrollViewport, { read: ElementRef });
  /** The lower end of the view in the list, in pixels. */
  private readonly seenTo = signal(0);

  constructor() {
    effect(() => {
      const ids = this.unknownChats();
      untracked(() => ids.forEach((id) => void this.loadChat(id)));
    });
    effect((onCleanup) => {
      const viewport = this.viewport()?.nativeElement as HTMLElement | undefined;
      if (viewport) {
        const measure = () => this.seenTo.set(viewport.scrollTop + viewport.clientHeight);
        const observer = new ResizeObserver(measure);
        observer.observe(viewport);
        viewport.addEventListener('scroll', measure, { passive: true });
        onCleanup(() => {
          observer.disconnect();
          viewport.removeEventListener('scroll', measure);
        });
      }
    });
    effect(() => {
      const isNearEnd = this.seenTo() + EDGE >= this.rows().length * this.rowHeight();
      // Results whose chats are still on their way will fill the list. A page that has failed waits for the button.
      const isComplete = this.status() === 'there' && !this.unknownChats().length;
      if (isNearEnd && isComplete && !this.isAtStart() && this.state.hasMore(this.mode())) {
        untracked(this.loadMore);
      }
    });
  }

  protected readonly loadMore = (): void => void this.state.getNextPage();
  protected readonly trackResult = (_: number, { searchResultId }: SearchResult) => searchResultId;

  protected toggleMode(mode: string): void {
    // Both lists share the view, and each one begins at its top.
    this.viewport()?.nativeElement.scrollTo({ top: 0 });
    this.seenTo.set(0);
    this.state.updateSearchMode(mode as SearchMode);
  }

  private countOf(mode: SearchMode): string {
    const count =
      mode === 'files' ? this.state.fileSearchResultCount() : this.state.messageSearchResultCount();
    return this.state.isAtStart(mode) ? '' : ` ${count}`;
  }

  private async loadChat(chatId: string): Promise<void> {
    await this.data.loadChannel(chatId);
    if (!this.data.channelMap().has(chatId)) {
      this.missingChats.update((ids) => new Set([...ids, chatId]));
    }
  }
}

const toRow = (result: SearchResult) => ({
  ...result,
  searchTerms: termsOf(result.searchHighlights),
  highlightMessage: result.message && excerptOf(result.message, result.searchHighlights),
});

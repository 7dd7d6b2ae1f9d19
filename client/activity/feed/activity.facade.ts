import { Service, computed, inject, signal, untracked } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { PagedLoader } from '@client/core/facade/paged-loader';
import { ServerEvents } from '@client/core/socket/server-events';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';
import { withMarked } from '@client/core/utils/marked-ids';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ActivityItem, ActivityPageResult } from '@common/protocol/activity-records';

import { ActivityApi } from '../activity-api';
import { isAboutOrg } from '../activity-events';
import {
  ActivityFeed,
  emptyFeed,
  withFirstPage,
  withNextPage,
  withRemoval,
  withUpdate,
} from './activity-feed';
import { ActivityFilter, activityQueryForFilter, isActivityFilterKey } from './activity-filter';

const ACTIVITY_PAGE_SIZE = 25;
/** The most entries that the service gives at once. */
const LARGEST_PAGE = 200;
const FILTER_KEY = 'activity-filter';
/** The time for which a new entry counts as just arrived, and slides in. */
const LIVE_ARRIVAL_MS = 1000;

/**
 * What others did that concerns the person, one filter at a time. It only shows what is read: conversations mark their
 * messages as read, and the service then sends the changed entries.
 */
@Service()
export class ActivityFacade extends BaseFacade<ActivityFeed> {
  private readonly api = inject(ActivityApi);
  private readonly orgId = inject(AuthFacade).currentOrgId;
  private readonly chats = inject(HalvioDataState);
  private readonly users = inject(UsersFacade);

  override readonly state = this.initState(emptyFeed(storedFilter()));
  readonly items = this.state.items;
  readonly filter = this.state.filter;
  readonly loaded = this.state.loaded;
  readonly hasMore = this.state.hasMore;

  /** Whether the page is open, which has to be up to date. */
  private readonly isShown = signal(false);
  private readonly arrivals = signal<ReadonlySet<string>>(new Set());
  readonly liveArrivals = this.arrivals.asReadonly();

  private readonly pages = new PagedLoader<ActivityPageResult, string>(
    {
      read: (cursor) => this.read(cursor),
      nextOf: ({ hasMore, nextCursor }) => (hasMore && nextCursor) || undefined,
      write: (page, isFirst) => this.write(page, isFirst),
      isShown: () => untracked(this.isShown),
    },
    this.generation,
  );
  private readonly isAtStart = computed(() => !this.loaded() || this.pages.isAtStart());
  readonly isLoading = computed(() => this.isAtStart() && this.pages.status() === 'loading');
  readonly isLoadingMore = computed(() => !this.isAtStart() && this.pages.status() === 'loading');
  readonly hasErrored = computed(() => this.isAtStart() && this.pages.status() === 'failed');
  readonly hasErroredMore = computed(() => !this.isAtStart() && this.pages.status() === 'failed');

  constructor() {
    super();
    this.on('SocketConnected', () => {
      if (this.isShown()) {
        void this.loadFirstPage();
      }
    });
    inject(ServerEvents).on({
      ActivityUpdated: (event) => {
        if (event.item && isAboutOrg(this.orgId(), event)) {
          this.update(event.item);
        }
      },
      ActivityRemoved: (event) => {
        if (event.id && isAboutOrg(this.orgId(), event)) {
          patchState(this.state, (feed) => withRemoval(feed, event));
        }
      },
    });
  }

  /** Loads the feed and keeps it up to date until the returned function is called. */
  open(): () => void {
    this.isShown.set(true);
    void this.loadFirstPage();
    return () => this.isShown.set(false);
  }

  readonly loadFirstPage = (): Promise<void> => this.pages.restart();
  readonly retry = this.loadFirstPage;
  readonly loadNextPage = (): Promise<void> =>
    this.hasMore() && !this.isLoading() ? this.pages.loadMore() : Promise.resolve();

  setFilter(filter: ActivityFilter): Promise<void> {
    if (filter === this.filter()) {
      return Promise.resolve();
    }
    BrowserStorageService.setLocalStorageItem(FILTER_KEY, filter);
    patchState(this.state, { filter, items: [], loaded: false, hasMore: false });
    return this.loadFirstPage();
  }

  override initData(): void {
    if (this.isShown()) {
      void this.loadFirstPage();
    }
  }

  override reset(): void {
    super.reset();
    patchState(this.state, { filter: storedFilter() });
  }

  /** Reads the next page. Whoever has scrolled down keeps their place when the list is read again from the start. */
  private async read(cursor: string | undefined): Promise<ActivityPageResult> {
    const { filter, items: held } = this.state();
    // Forgets earlier events: the answer has them.
    patchState(this.state, { pushed: new Map() });
    const wanted = cursor ? ACTIVITY_PAGE_SIZE : Math.max(held.length, ACTIVITY_PAGE_SIZE);
    const query = activityQueryForFilter(filter);
    const items: ActivityItem[] = [];
    let page: ActivityPageResult;
    let next = cursor;
    do {
      page = await this.api.getUserActivity(Math.min(wanted - items.length, LARGEST_PAGE), next, query);
      items.push(...(page.items ?? []));
      next = (page.hasMore && page.nextCursor) || undefined;
    } while (next && items.length < wanted);
    return { ...page, items };
  }

  private write({ items = [], hasMore = false, nextCursor }: ActivityPageResult, isFirst: boolean): void {
    const withPage = isFirst ? withFirstPage : withNextPage;
    patchState(this.state, (feed) => withPage(feed, items, hasMore && Boolean(nextCursor)));
    this.loadReferencedEntities(isFirst ? this.items() : items);
  }

  private update(item: ActivityItem): void {
    const isKnown = () => this.items().some(({ id }) => id === item.id);
    const wasKnown = isKnown();
    patchState(this.state, (feed) => withUpdate(feed, item, this.pages.status() === 'loading'));
    if (isKnown()) {
      this.loadReferencedEntities([item]);
      if (!wasKnown) {
        this.flagLiveArrival(item.id);
      }
    }
  }

  private flagLiveArrival(id: string): void {
    this.arrivals.update((ids) => withMarked(ids, [id], true));
    setTimeout(() => this.arrivals.update((ids) => withMarked(ids, [id], false)), LIVE_ARRIVAL_MS);
  }

  /** The entries name chats and people by their ids. */
  private loadReferencedEntities(items: readonly ActivityItem[]): void {
    const isId = (id: string | undefined) => id !== undefined;
    const chatIds = items.flatMap(({ channelId, parentChannelId }) => [channelId, parentChannelId]);
    const chats = [...new Set(chatIds.filter(isId))].map((id) => this.chats.loadChannel(id));
    // The store reads what became of a call by its chat, so the chats have to be there first.
    void Promise.all(chats).then(() =>
      this.chats.loadCallSessionsForMessages(items.map(({ message }) => message)),
    );
    const userIds = items.flatMap(({ message, reaction }) => [
      message.userId,
      ...(reaction?.reactorUserIds ?? []),
    ]);
    this.users.loadUsersByIds([...new Set(userIds.filter(isId))]);
  }
}

function storedFilter(): ActivityFilter {
  const key = BrowserStorageService.getLocalStorageItem(FILTER_KEY);
  return isActivityFilterKey(key) ? key : 'All';
}

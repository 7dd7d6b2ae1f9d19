import {
  DestroyRef,
  ElementRef,
  Injector,
  Signal,
  afterNextRender,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, filter, throttleTime } from 'rxjs';

import { DateUtils } from '@client/core/dates/date-utils';
import { LoggerService } from '@client/core/logging/logger.service';
import { PerfLogger } from '@client/core/logging/perf-logger';
import { AutoScrollDirective } from '@client/ui-kit/scroll/auto-scroll.directive';

import { HalvioDataState } from '../../screen-state/halvio-data-state';
import { PAGE_SIZE } from '../../store/messages/history/message-cache';
import { ShownMessage } from '../../store/shown-records';
import { MessageHeightEstimator } from '../list/rows/message-height-estimator';
import { ShownConversation } from '../view/shown-conversation';

const PAUSE_MS = 800;
/** The distance from an end of the list at which the next page is loaded. */
const EDGE_PX = 150;

export type Edge = 'older' | 'newer';

/**
 * Loads a chat's history page by page as somebody scrolls towards an end of it. Create it in a field: it uses
 * `inject`.
 */
export class HistoryPaging {
  private readonly shown = inject(ShownConversation);
  private readonly chats = inject(HalvioDataState);
  private readonly logger = inject(LoggerService);
  private readonly perf = inject(PerfLogger);
  private readonly heights = inject(MessageHeightEstimator);
  private readonly injector = inject(Injector);
  private readonly destroyRef = inject(DestroyRef);

  private readonly isLoadingNewer = signal(false);
  /** Whether there are newer messages that a further page brings. After a gap in the connection, one replaces them all. */
  private readonly hasNewer = computed(() => this.shown.hasNewerMessages() && !this.shown.isRenewing());
  /** False while newer messages are being loaded: the list must not jump to its end then. */
  readonly followsNewest = computed(() => !this.isLoadingNewer() && !this.hasNewer());

  private readonly edges = new Subject<Edge>();
  private isDeaf = false;

  constructor(
    private readonly container: Signal<ElementRef<HTMLElement> | undefined>,
    follower: Signal<AutoScrollDirective | undefined>,
  ) {
    for (const edge of ['older', 'newer'] as const) {
      this.edges
        .pipe(
          filter((one) => one === edge),
          // The last event counts too: after arriving at the end there are no further scroll events.
          throttleTime(PAUSE_MS, undefined, { leading: true, trailing: true }),
          takeUntilDestroyed(),
        )
        .subscribe(() => void this.loadPage(edge));
    }
    // A page that doesn't fill the screen can't be scrolled, so the next one is loaded right away.
    effect(() => {
      if (this.shown.messages().length > 0 && !this.shown.loadedAllMessages()) {
        afterNextRender(() => this.fillScreen(), { injector: this.injector });
      }
    });
    // Messages that replace others, as after a gap in the connection, can end near the place where somebody reads. No
    // scroll event tells of that, and a page that was on its way to the old ones is lost. A list that follows the newest
    // messages has yet to scroll down to them.
    let before: { chatId?: string; generation?: number } = {};
    effect(() => {
      const now = { chatId: this.shown.chatId(), generation: this.shown.generation() };
      if (!this.shown.isRenewing()) {
        if (now.chatId === before.chatId && now.generation !== before.generation) {
          afterNextRender(() => follower()?.isLocked() && this.nearBoth(), { injector: this.injector });
        }
        before = now;
      }
    });
  }

  near(edge: Edge): void {
    if (!this.isDeaf) {
      this.edges.next(edge);
    }
  }

  /** Loads nothing for now: while a jump moves the list, being near its end means nothing. */
  pause(): void {
    this.isDeaf = true;
  }

  resume(): void {
    this.isDeaf = false;
    this.nearBoth();
  }

  /** Loads a page at each end that is near enough. */
  private nearBoth(): void {
    this.near('older');
    this.near('newer');
  }

  private fillScreen(): void {
    const box = untracked(this.container)?.nativeElement;
    // Before any rows are drawn, the list doesn't know its width.
    if (box?.querySelector('[message-id]') && box.scrollHeight <= box.clientHeight) {
      this.near('older');
    }
  }

  private async loadPage(edge: Edge): Promise<void> {
    const isOlder = edge === 'older';
    const hasMore = isOlder ? !this.shown.loadedAllMessages() : this.hasNewer();
    const [chatId, messages] = [this.shown.chatId(), this.shown.messages()];
    const newest = messages.at(-1);
    if (!chatId || !hasMore || !newest) {
      return;
    }
    const box = this.container()?.nativeElement;
    if (!box?.querySelector(`[message-id="${CSS.escape(newest.id)}"]`)) {
      // The newest row isn't drawn yet, so the scroll position still belongs to the old rows.
      afterNextRender(() => this.near(edge), { injector: this.injector });
      return;
    }
    if (!this.perf.track('[Channel] getDistanceFromBottom', () => isNear(box, edge))) {
      return;
    }
    const load = isOlder ? 'loadPrevMessages' : 'loadNextMessages';
    const outermost = this.perf.track(`[Channel] ${load} scan`, () =>
      isOlder ? messages.find(hasPlausibleTime) : messages.findLast(hasPlausibleTime),
    );
    if (!outermost) {
      this.logger.warn(`[Channel] ${load} skipped: no valid message timestamps`, chatId);
      return;
    }
    if (!isOlder) {
      this.isLoadingNewer.set(true);
    }
    await this.chats.loadMessages({
      channelId: chatId,
      request: { items: isOlder ? -PAGE_SIZE : PAGE_SIZE, timestampStart: outermost.createdDateTime },
      prepare: (page) => this.heights.measureAhead(page),
    });
    if (!isOlder && !this.destroyRef.destroyed) {
      // The list may follow its end again only once the page is drawn.
      afterNextRender(() => this.isLoadingNewer.set(false), { injector: this.injector });
    }
  }
}

function isNear({ scrollTop, scrollHeight, clientHeight }: HTMLElement, edge: Edge): boolean {
  return (edge === 'older' ? scrollTop : scrollHeight - scrollTop - clientHeight) <= EDGE_PX;
}

const hasPlausibleTime = ({ vm, createdDateTime }: ShownMessage) =>
  !vm?.isEphemeral && DateUtils.toPlausibleMs(createdDateTime) !== undefined;

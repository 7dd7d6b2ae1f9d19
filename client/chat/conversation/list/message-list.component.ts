import {
  ApplicationRef,
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  afterNextRender,
  afterRenderEffect,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  untracked,
  viewChildren,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, filter } from 'rxjs';

import { ServiceBus } from '@client/core/bus/service-bus';
import { PerfLogger } from '@client/core/logging/perf-logger';
import { throttleByKey } from '@client/core/utils/async/stream-operators';
import { AutoScrollDirective } from '@client/ui-kit/scroll/auto-scroll.directive';

import { ChannelContext } from '../../screen-state/conversation/channel-context';
import { ViewState } from '../../screen-state/conversation/view-state';
import { ReplyContext } from '../../screen-state/drafts/reply-context';
import { HalvioDataState } from '../../screen-state/halvio-data-state';
import '../../screen-state/message-list-events';
import { ShownMessage } from '../../store/shown-records';
import { MessageActions } from '../message/actions/message-actions';
import type { MessageComponent } from '../message/message.component';
import { leaveReachable } from './leave-reachable';
import { MessageDayComponent, RowsSetting } from './message-day.component';
import { ReadingPosition, RowRange, lastSeenRow, readingPosition } from './reading/reading-position';
import { UnreadPause } from './reading/unread-pause';
import { DrawnRows } from './rows/drawn-rows';
import { THREAD_CARD } from './rows/message-height-estimator';
import {
  MessageDayGroup,
  MessageListRow,
  MessageMonthGroup,
  dayGroups,
  messageRows,
  monthGroups,
  startOfNewest,
} from './rows/message-rows';
import { OffScreenDirective } from './rows/off-screen.directive';
import { RowHeights } from './rows/row-heights';
import { RowVisibility, rowElements, scrollRootOf } from './rows/row-visibility';
import { viewSize } from './rows/view-size';

const READ_PAUSE_MS = 300;
const FOCUS_RECHECK_MS = 350;
/** Longer than browsers take for a smooth scroll. */
const SMOOTH_SCROLL_MS = 1500;
/** How many rows are drawn first when a chat opens: more than a screen has. */
const FIRST_ROWS = 60;
const ROWS_A_FRAME = 200;

interface RowsSource {
  readonly messages: readonly ShownMessage[];
  readonly width: number;
  readonly threadIds: ReadonlySet<string>;
}

/** The messages of one chat, with the days between them. It also knows what of them has been read. */
@Component({
  selector: 'halvio-message-list',
  imports: [MessageDayComponent, OffScreenDirective],
  template: `
    @for (month of months(); track month.trackBy) {
      <div class="month" [halvioOffScreen]="month.estimatedHeight">
        @for (day of month.days; track day.trackBy) {
          <halvio-message-day
            [halvioOffScreen]="day.estimatedHeight"
            [day]="day"
            [list]="this"
            [isPostponed]="day.date.getTime() < drawnSince()"
          />
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
    }
  `,
  host: { '(copy)': 'drawSelected()' },
})
export class MessageListComponent implements RowsSetting {
  /** Oldest first. */
  readonly messages = input.required<readonly ShownMessage[]>();
  readonly channelId = input.required<string>();
  readonly parentChannelId = input<string>();
  readonly isThread = input(false, { transform: booleanAttribute });
  readonly isCreatingThread = input(false, { transform: booleanAttribute });
  readonly editingMessageId = input<string>();
  readonly focusedMessageId = input<string>();
  readonly sidepanelOpen = input(false, { transform: booleanAttribute });
  readonly dmUserCount = input<number>();
  readonly replyingToMessageId = input<string>();
  /** When the first message was written that is new to the person. */
  readonly newSince = input<string>();

  readonly setReplyContext = output<ReplyContext>();
  readonly setEditingMessageId = output<string | undefined>();
  readonly unreadCountAboveUpdate = output<number | 'unknown'>();
  readonly unreadCountBelowUpdate = output<number>();
  readonly messageContextMenuOpenChange = output<{ messageId: string; open: boolean }>();
  readonly dismissEphemeralMessage = output<ShownMessage>();

  private readonly chats = inject(HalvioDataState);
  private readonly view = inject(ViewState);
  private readonly context = inject(ChannelContext);
  private readonly pause = inject(UnreadPause);
  private readonly perf = inject(PerfLogger);
  private readonly injector = inject(Injector);
  private readonly app = inject(ApplicationRef);
  private readonly wrapper = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly follower = inject(AutoScrollDirective, { optional: true });
  private readonly heights = new RowHeights();

  private readonly dayViews = viewChildren(MessageDayComponent);
  private readonly viewSize = viewSize(this.wrapper);
  readonly drawn = computed(() => {
    this.channelId();
    return new DrawnRows((id) => untracked(() => this.rows()[this.indexes().get(id) ?? -1]));
  });
  private readonly visibility = new RowVisibility(this.perf, (moves) => this.drawn().move(moves));

  /** Threads have a card under their message, unless they are archived. */
  private readonly threadIds = computed(
    () => new Set(this.isThread() ? [] : this.view.currentChannelThreadSummaryMap().keys()),
    { equal: (a, b) => a.size === b.size && [...a].every((id) => b.has(id)) },
  );
  /** Nothing is drawn before the width is known: every height would be wrong. */
  private readonly rows = linkedSignal<RowsSource, readonly MessageListRow[]>({
    source: () => ({ messages: this.messages(), width: this.viewSize.width(), threadIds: this.threadIds() }),
    computation: (source, before) =>
      this.perf.track('[MessageList] build message VMs', () => this.rowsOf(source, before?.value ?? [])),
  });
  private readonly days = linkedSignal<readonly MessageListRow[], readonly MessageDayGroup[]>({
    source: this.rows,
    computation: (rows, before) => dayGroups(rows, before?.value ?? []),
  });
  protected readonly months = linkedSignal<readonly MessageDayGroup[], readonly MessageMonthGroup[]>({
    source: this.days,
    computation: (days, before) => monthGroups(days, before?.value ?? []),
  });

  /** Older days of a long history are drawn later, frame by frame, so that the chat is there at once. */
  protected readonly drawnSince = linkedSignal({
    source: this.channelId,
    computation: () => untracked(() => startOfNewest(this.days(), FIRST_ROWS)),
  });

  private readonly indexes = computed(
    () => new Map(this.rows().map(({ message }, index) => [message.id, index])),
  );
  readonly firstNewId = computed(() => {
    const since = this.newSince();
    return since
      ? this.messages().find(({ createdDateTime, vm }) => createdDateTime >= since && !vm?.isEphemeral)?.id
      : undefined;
  });
  private readonly firstUnread = computed(() =>
    this.rows().findIndex(({ message }) => message.vm?.isFirstUnread),
  );
  private readonly visibleRows = computed((): RowRange | undefined => {
    return this.perf.track('[MessageList] getVisibleIndexRange', () => {
      const known = [...this.visibility.visible()].flatMap((id) => this.indexes().get(id) ?? []);
      return known.length > 0 ? [Math.min(...known), Math.max(...known)] : undefined;
    });
  });
  /** The newest message that the person has had before their eyes. */
  private readonly seenUntil = linkedSignal({ source: this.channelId, computation: () => '' });

  /** After "Mark as Unread" nothing counts as read before the list changes. */
  private readonly isReading = linkedSignal<{ rows: unknown; isPaused: boolean }, boolean>({
    source: () => ({ rows: this.rows(), isPaused: this.pause.isPaused(this.channelId()) }),
    computation: ({ rows, isPaused }, before) =>
      !isPaused && ((before?.value ?? true) || before?.source.rows !== rows),
  });
  private readonly position = computed(() =>
    this.isReading()
      ? this.perf.track('[MessageList] determineLastReadTime', () => this.readingPosition())
      : undefined,
  );
  private readonly readTime = computed(() => this.position()?.readUntil);
  private readonly isKnownChat = computed(() => this.chats.channelMap().has(this.channelId()));
  private readonly readMarks = new Subject<{ chatId: string; time: string }>();
  private focusChecks: (() => void)[] = [];

  constructor() {
    afterRenderEffect(() => {
      this.drawnSince();
      const [months, indexes] = [this.months(), this.indexes()];
      const elementsBetween = (from: number, to: number) => rowElements(this.wrapper, months, from, to);
      untracked(() => this.visibility.watch(this.wrapper, { indexes, elementsBetween }));
    });
    effect((onCleanup) => {
      const since = this.drawnSince();
      if (since > 0) {
        const frame = requestAnimationFrame(() => {
          const postponed = untracked(this.days).filter(({ date }) => date.getTime() < since);
          this.drawnSince.set(startOfNewest(postponed, ROWS_A_FRAME));
        });
        onCleanup(() => cancelAnimationFrame(frame));
      }
    });
    effect(() => {
      const newest = this.rows()[this.visibleRows()?.[1] ?? -1]?.message.createdDateTime;
      if (newest && this.view.isSeen()) {
        this.seenUntil.update((time) => (newest > time ? newest : time));
      }
    });
    effect(() => {
      this.channelId();
      this.tellUnread(0, 0);
    });
    effect(() => {
      const position = this.position();
      if (position && this.rows().length > 0) {
        this.tellUnread(position.above, position.below);
      }
    });
    effect(() => {
      const [chatId, time] = [this.channelId(), this.readTime()];
      if (time && this.isKnownChat()) {
        this.readMarks.next({ chatId, time });
      }
    });
    effect(() => this.rememberPlace());
    effect(() => {
      const id = this.editingMessageId();
      if (id) {
        untracked(() => this.reveal(id));
      }
    });
    this.readMarks
      // Each chat has a pause of its own: who goes quickly from chat to chat has read them all.
      .pipe(
        takeUntilDestroyed(),
        throttleByKey(READ_PAUSE_MS, ({ chatId }) => chatId),
      )
      .subscribe(({ chatId, time }) => {
        // The store sends a read mark that failed again.
        this.chats.setLastReadTimestamp(chatId, time).catch(() => undefined);
      });
    inject(ServiceBus)
      .on('ScrollToMessage')
      .pipe(
        filter(({ chatId }) => this.context.isPrimary && chatId === this.channelId()),
        takeUntilDestroyed(),
      )
      .subscribe(({ messageId }) => this.scrollToMessageId(messageId));
    inject(DestroyRef).onDestroy(() => {
      this.visibility.stop();
      this.focusChecks.forEach((cancel) => cancel());
    });
  }

  scrollToFirstUnread(): void {
    this.scrollToIndex(this.firstUnread());
  }

  /** Scrolls to the first message after those that have been seen. */
  scrollToLastSeen(): void {
    const last = lastSeenRow(this.rows(), this.seenUntil());
    this.scrollToIndex(last < 0 ? last : Math.min(last + 1, this.rows().length - 1));
  }

  /** Tells whether the message is in the list. */
  scrollToMessageId(messageId: string): boolean {
    return this.scrollTo(messageId, 'center');
  }

  rowOf(messageId: string): HTMLElement | undefined {
    return this.wrapper.querySelector<HTMLElement>(`[message-id="${CSS.escape(messageId)}"]`) ?? undefined;
  }

  focusMessage(messageId: string): void {
    const focus = () =>
      this.rowOf(messageId)?.querySelector<HTMLElement>('.message')?.focus({ preventScroll: true });
    if (this.messageOf(messageId)) {
      focus();
    } else {
      afterNextRender(focus, { injector: this.injector });
    }
    this.reveal(messageId);
  }

  /** Draws the selected rows at once: the browser copies right after this event. */
  protected drawSelected(): void {
    this.drawn().drawSelected(this.wrapper.querySelectorAll<HTMLElement>('[message-id]'));
    this.app.tick();
  }

  /** Scrolls to a message, and twice more: rows that are only now drawn move the others. */
  private reveal(messageId: string): void {
    const show = () => {
      this.rowOf(messageId)?.scrollIntoView({ block: 'nearest' });
      this.follower?.followPerson();
      this.visibility.requestBand();
    };
    const recheck = () => [this.focusedMessageId(), this.editingMessageId()].includes(messageId) && show();
    this.drawn().draw(messageId);
    show();
    this.focusChecks.forEach((cancel) => cancel());
    const frame = requestAnimationFrame(recheck);
    const timer = setTimeout(recheck, FOCUS_RECHECK_MS);
    this.focusChecks = [() => cancelAnimationFrame(frame), () => clearTimeout(timer)];
  }

  /**
   * Limits where the Tab key leads, since hundreds of messages hold buttons and links. Within a message it
   * finds only those of that message; from elsewhere only the message with the keyboard, or the lowest on
   * screen.
   */
  narrowTab({ target, shiftKey }: Event & Partial<KeyboardEvent>): void {
    const from = (target as Element).closest('[message-id]')?.getAttribute('message-id');
    const place = this.wrapper.compareDocumentPosition(target as Node);
    const isBelow = (place & Node.DOCUMENT_POSITION_FOLLOWING) > 0;
    if (from === undefined && isBelow !== shiftKey) {
      return;
    }
    const lowest = this.rows()[this.visibleRows()?.[1] ?? -1]?.message.id;
    const message = this.rowOf(from ?? this.focusedMessageId() ?? lowest ?? '')?.querySelector('.message');
    if (message) {
      leaveReachable(message, this.wrapper, from !== undefined);
    }
  }

  closeContextMenuForMessage(messageId: string): void {
    this.messageOf(messageId)?.closeContextMenu();
  }

  /** What can be done with a message that is drawn; with one that only this person sees, nothing. */
  actionsOf(messageId: string): MessageActions | undefined {
    const message = this.messageOf(messageId);
    return message?.message().vm?.isEphemeral ? undefined : message?.actions;
  }

  private rowsOf(
    { messages, width, threadIds }: RowsSource,
    before: readonly MessageListRow[],
  ): readonly MessageListRow[] {
    if (width === 0) {
      return [];
    }
    const heightOf = this.heights.of(messages, this.channelId(), width);
    return messageRows(
      messages,
      (message) => heightOf(message) + (threadIds.has(message.childThreadId ?? '') ? THREAD_CARD : 0),
      untracked(this.viewSize.height),
      before,
    );
  }

  private readingPosition(): ReadingPosition | undefined {
    return readingPosition({
      rows: this.rows(),
      firstUnread: this.firstUnread(),
      visible: this.visibleRows(),
      seenUntil: this.seenUntil(),
      isSeen: this.view.isSeen(),
      loadedAllMessages: this.isThread()
        ? this.view.loadedAllCurrentThreadMessages()
        : this.view.loadedAllCurrentChannelMessages(),
    });
  }

  private messageOf(messageId: string): MessageComponent | undefined {
    for (const day of this.dayViews()) {
      const message = day.messageOf(messageId);
      if (message) {
        return message;
      }
    }
    return undefined;
  }

  private tellUnread(above: number | 'unknown', below: number): void {
    this.unreadCountAboveUpdate.emit(above);
    this.unreadCountBelowUpdate.emit(below);
  }

  /**
   * Remembers which message is being read, or edited: after a gap in the connection the list is loaded anew around it.
   */
  private rememberPlace(): void {
    const [rows, visible] = [this.rows(), this.visibleRows()];
    if (visible) {
      const [first, last] = visible;
      this.view.setReadingMessage(
        this.channelId(),
        this.editingMessageId() ?? (last === rows.length - 1 ? undefined : rows[first]?.message.id),
      );
    }
  }

  private scrollToIndex(index: number): void {
    const row = this.rows()[index];
    if (row) {
      this.scrollTo(row.message.id, 'start');
    }
  }

  private scrollTo(messageId: string, block: ScrollLogicalPosition): boolean {
    return this.perf.track('[MessageList] tryScrollToMessage', () => {
      const row = this.rowOf(messageId);
      if (row) {
        this.makeSureOf(row, block);
        row.scrollIntoView({ block, behavior: 'smooth' });
      }
      this.visibility.requestBand();
      return row !== undefined;
    });
  }

  /**
   * Repeats a smooth scroll at once if it was cut short, because older messages have arrived or rows have changed
   * their height, unless the person has gone elsewhere themselves.
   */
  private makeSureOf(row: HTMLElement, block: ScrollLogicalPosition): void {
    const root = scrollRootOf(this.wrapper);
    const person = new AbortController();
    const signal = AbortSignal.any([person.signal, AbortSignal.timeout(SMOOTH_SCROLL_MS)]);
    for (const input of ['wheel', 'touchmove', 'pointerdown', 'keydown']) {
      root.addEventListener(input, () => person.abort(), { signal, passive: true });
    }
    const check = () => {
      const [{ top, bottom }, box] = [root.getBoundingClientRect(), row.getBoundingClientRect()];
      if (box.bottom < top || box.top > bottom) {
        row.scrollIntoView({ block });
        this.follower?.followPerson();
      }
    };
    root.addEventListener('scrollend', check, { once: true, signal });
  }
}

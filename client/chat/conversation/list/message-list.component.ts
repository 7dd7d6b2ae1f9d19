import {
  Component,
  DestroyRef,
  ElementRef,
  afterRenderEffect,
  afterNextRender,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
  viewChildren,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, filter, throttleTime } from 'rxjs';

import { ServiceBus } from '@client/core/bus/service-bus';
import { DateUtils } from '@client/core/dates/date-utils';
import { TodayClock } from '@client/core/dates/today-clock';
import { ChatMessage } from '@client/core/records/chat-records';
import { BrowserWindowService } from '@client/core/window/browser-window.service';

import { ChannelContext } from '../../state/conversation/channel-context';
import { ViewState } from '../../state/conversation/view-state';
import { HalvioDataState } from '../../state/halvio-data-state';
import '../../state/message-list-events';
import { MessageActions } from '../message/actions/message-actions';
import { MessageComponent, ReplyContext } from '../message/message.component';
import { THREAD_CARD } from './message-height-estimator';
import { MessageListRow, dayGroups, messageRows } from './message-rows';
import { readingPosition } from './reading-position';
import { RowHeights } from './row-heights';
import { RowVisibility, messageIdOf } from './row-visibility';
import { UnreadPause } from './unread-pause';

const READ_PAUSE_MS = 300;
const FOCUS_RECHECK_MS = 350;

/** The messages of one chat, with the days between them. It also knows what of them has been read. */
@Component({
  selector: 'halvio-message-list',
  imports: [MessageComponent],
  templateUrl: './message-list.component.html',
  styleUrl: './message-list.component.scss',
})
export class MessageListComponent {
  /** Oldest first. */
  readonly messages = input.required<readonly ChatMessage[]>();
  readonly channelId = input.required<string>();
  readonly parentChannelId = input<string>();
  readonly isThread = input(false, { transform: booleanAttribute });
  readonly isCreatingThread = input(false, { transform: booleanAttribute });
  readonly editingMessageId = input<string>();
  readonly focusedMessageId = input<string>();
  readonly sidepanelOpen = input(false, { transform: booleanAttribute });
  readonly dmUserCount = input<number>();
  readonly replyingToMessageId = input<string>();

  readonly setReplyContext = output<ReplyContext>();
  readonly setEditingMessageId = output<string | undefined>();
  readonly unreadCountAboveUpdate = output<number | 'unknown'>();
  readonly unreadCountBelowUpdate = output<number>();
  readonly messageContextMenuOpenChange = output<{ messageId: string; open: boolean }>();
  readonly dismissEphemeralMessage = output<ChatMessage>();

  private readonly chats = inject(HalvioDataState);
  private readonly view = inject(ViewState);
  private readonly context = inject(ChannelContext);
  private readonly browserWindow = inject(BrowserWindowService);
  private readonly heights = new RowHeights();
  private readonly pause = inject(UnreadPause);
  private readonly today = inject(TodayClock).today;
  private readonly wrapper = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  private readonly sentinels = viewChildren<ElementRef<HTMLElement>>('sentinel');
  private readonly rendered = viewChildren(MessageComponent);
  private readonly width = signal(0);
  /** A row that has been drawn stays, for as long as its chat is shown. */
  private readonly drawn = linkedSignal<string, ReadonlySet<string>>({
    source: this.channelId,
    computation: () => new Set(),
  });
  private readonly seen = signal<ReadonlySet<string>>(new Set());
  private readonly visibility = new RowVisibility((ids) =>
    this.drawn.update((drawn) => (ids.every((id) => drawn.has(id)) ? drawn : new Set([...drawn, ...ids]))),
  );

  /** Threads have a card under their message, unless they are archived. */
  private readonly threadIds = computed(
    () => new Set(this.isThread() ? [] : this.view.currentChannelThreadSummaryMap().keys()),
    { equal: (a, b) => a.size === b.size && [...a].every((id) => b.has(id)) },
  );
  private heldRows: ReadonlyMap<string, MessageListRow> = new Map();
  /** Nothing is drawn before the width is known: every height would be wrong. */
  protected readonly rows = computed(() => {
    const [messages, width, threadIds] = [this.messages(), this.width(), this.threadIds()];
    if (width === 0) {
      return [];
    }
    const heightOf = this.heights.of(messages, this.channelId(), width);
    const rows = messageRows(
      messages,
      (message) => heightOf(message) + (threadIds.has(message.childThreadId ?? '') ? THREAD_CARD : 0),
      this.heldRows,
    );
    this.heldRows = new Map(rows.map((row) => [row.message.id, row]));
    return rows;
  });
  protected readonly groups = computed(() => dayGroups(this.rows()));

  /** After "Mark as Unread" nothing counts as read before the list changes. */
  private readonly isReading = linkedSignal<{ rows: unknown; isPaused: boolean }, boolean>({
    source: () => ({ rows: this.rows(), isPaused: this.pause.isPaused(this.channelId()) }),
    computation: ({ rows, isPaused }, before) =>
      !isPaused && ((before?.value ?? true) || before?.source.rows !== rows),
  });
  private readonly position = computed(() => {
    if (!this.isReading()) {
      return undefined;
    }
    return readingPosition({
      rows: this.rows(),
      visible: this.visibility.visible(),
      seen: this.seen(),
      windowIsActive: this.browserWindow.windowIsActive(),
      loadedAllMessages: this.isThread()
        ? this.view.loadedAllCurrentThreadMessages()
        : this.view.loadedAllCurrentChannelMessages(),
    });
  });
  private readonly readTime = computed(() => this.position()?.readUntil);
  private readonly isKnownChat = computed(() => this.chats.channelMap().has(this.channelId()));
  private readonly readMarks = new Subject<{ chatId: string; time: string }>();
  private focusChecks: (() => void)[] = [];

  constructor() {
    this.followWidth();
    afterRenderEffect(() => {
      const sentinels = this.sentinels().map(({ nativeElement }) => nativeElement);
      untracked(() => this.visibility.watch(this.wrapper, sentinels));
    });
    effect(() => {
      const visible = this.visibility.visible();
      if (this.browserWindow.windowIsActive() && visible.size > 0) {
        this.seen.update((seen) =>
          [...visible].every((id) => seen.has(id)) ? seen : new Set([...seen, ...visible]),
        );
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
    this.readMarks
      .pipe(throttleTime(READ_PAUSE_MS, undefined, { leading: true, trailing: true }), takeUntilDestroyed())
      .subscribe(({ chatId, time }) => {
        // The next one makes up for a failure.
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
    const row = this.rows().find(({ message }) => message.vm?.isFirstUnread);
    if (row) {
      this.scrollTo(row.message.id, 'start');
    }
  }

  scrollToLastSeen(): void {
    const [rows, seen] = [this.rows(), this.seen()];
    const last = rows.findLastIndex(({ message }) => seen.has(message.id));
    const target = last < 0 ? undefined : (rows[last + 1] ?? rows[last]);
    if (target) {
      this.scrollTo(target.message.id, 'start');
    }
  }

  /** Tells whether the message is in the list. */
  scrollToMessageId(messageId: string): boolean {
    return this.scrollTo(messageId, 'center');
  }

  rowOf(messageId: string): HTMLElement | undefined {
    return this.sentinels().find(({ nativeElement }) => messageIdOf(nativeElement) === messageId)
      ?.nativeElement;
  }

  /** Rows that are only now drawn move the others, so the place is looked at twice more. */
  focusMessage(messageId: string): void {
    const sentinel = this.rowOf(messageId);
    if (!sentinel) {
      return;
    }
    sentinel.querySelector<HTMLElement>('.message')?.focus({ preventScroll: true });
    const reveal = () => {
      this.rowOf(messageId)?.scrollIntoView({ block: 'nearest' });
      this.visibility.requestBand();
    };
    const recheck = () => this.focusedMessageId() === messageId && reveal();
    reveal();
    this.focusChecks.forEach((cancel) => cancel());
    const frame = requestAnimationFrame(recheck);
    const timer = setTimeout(recheck, FOCUS_RECHECK_MS);
    this.focusChecks = [() => cancelAnimationFrame(frame), () => clearTimeout(timer)];
  }

  closeContextMenuForMessage(messageId: string): void {
    this.messageOf(messageId)?.closeContextMenu();
  }

  /** What can be done with a message that is drawn; with one that only this person sees, nothing. */
  actionsOf(messageId: string): MessageActions | undefined {
    const message = this.messageOf(messageId);
    return message?.message().vm?.isEphemeral ? undefined : message?.actions;
  }

  protected dividerOf(date: Date): string {
    return DateUtils.formatMessageDividerDate(date, this.today());
  }

  protected isDrawn({ eager, message }: MessageListRow): boolean {
    return eager || this.drawn().has(message.id);
  }

  protected pauseReading({ chatId }: ChatMessage): void {
    this.pause.start(chatId);
  }

  private messageOf(messageId: string): MessageComponent | undefined {
    return this.rendered().find(({ message }) => message().id === messageId);
  }

  private tellUnread(above: number | 'unknown', below: number): void {
    this.unreadCountAboveUpdate.emit(above);
    this.unreadCountBelowUpdate.emit(below);
  }

  /** After a gap in the connection the list comes back around the message that was being read. */
  private rememberPlace(): void {
    const [rows, visible] = [this.rows(), this.visibility.visible()];
    const last = rows.at(-1);
    if (last && visible.size > 0) {
      const first = rows.find(({ message }) => visible.has(message.id));
      this.view.setReadingMessage(
        this.channelId(),
        visible.has(last.message.id) ? undefined : first?.message.id,
      );
    }
  }

  private scrollTo(messageId: string, block: ScrollLogicalPosition): boolean {
    const sentinel = this.rowOf(messageId);
    sentinel?.scrollIntoView({ block, behavior: 'smooth' });
    this.visibility.requestBand();
    return sentinel !== undefined;
  }

  private followWidth(): void {
    afterNextRender(() => this.width.set(this.wrapper.clientWidth));
    let frame = 0;
    const observer = new ResizeObserver(([entry]) => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => this.width.set(Math.round(entry?.contentRect.width ?? 0)));
    });
    observer.observe(this.wrapper);
    inject(DestroyRef).onDestroy(() => {
      observer.disconnect();
      cancelAnimationFrame(frame);
    });
  }
}

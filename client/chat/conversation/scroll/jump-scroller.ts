import { DestroyRef, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, fromEvent, merge, takeUntil, timer } from 'rxjs';

import { ServiceBus } from '@client/core/bus/service-bus';
import { LoggerService } from '@client/core/logging/logger.service';
import { PerfLogger } from '@client/core/logging/perf-logger';

import { ChannelContext, ContextMessageTarget } from '../../screen-state/conversation/channel-context';
import { HalvioDataState } from '../../screen-state/halvio-data-state';
import '../../screen-state/message-list-events';
import { ShownConversation } from '../view/shown-conversation';
import { HistoryPaging } from './history-paging';

const ATTEMPT_PAUSE_MS = 300;
const MAX_RETRIES = 5;
/** After a jump no pages are loaded for this time: rows are still being drawn and move the ends of the list. */
const DEAF_MS = 1500;
/** The events by which people scroll. */
const SCROLLING = ['wheel', 'touchmove', 'pointerdown', 'keydown'];

/**
 * Scrolls to the message that a jump leads to, from elsewhere in the client or within the chat. Create it in a field:
 * it uses `inject`.
 */
export class JumpScroller {
  private readonly shown = inject(ShownConversation);
  private readonly context = inject(ChannelContext);
  private readonly chats = inject(HalvioDataState);
  private readonly logger = inject(LoggerService);
  private readonly perf = inject(PerfLogger);

  /** True until the message is in its place. */
  readonly isUnderWay = signal(false);

  private readonly lifetime = inject(DestroyRef);
  private chatId: string | undefined;
  private handledToken: unknown;
  private readonly timers = new Set<ReturnType<typeof setTimeout>>();

  constructor(
    private readonly paging: HistoryPaging,
    private readonly list: {
      rowOf(messageId: string): HTMLElement | undefined;
      /** False when the message isn't there. */
      scrollToMessageId(messageId: string): boolean;
    },
  ) {
    this.lifetime.onDestroy(() => this.timers.forEach(clearTimeout));
    const loadingChatId = computed(() => {
      const chat = this.shown.chat();
      return chat?.isLoadingParticularMessage && this.targetOf(chat.id) === undefined ? chat.id : undefined;
    });
    effect(() => {
      const chatId = loadingChatId();
      if (chatId) {
        untracked(() => this.start(chatId));
      }
    });
    // This event comes before the messages around the target are loaded.
    inject(ServiceBus)
      .on('JumpToMessage')
      .pipe(
        filter(({ chatId }) => this.context.isPrimary && chatId === this.shown.chatId()),
        takeUntilDestroyed(),
      )
      .subscribe(({ chatId }) => this.start(chatId));
    effect(() => {
      const target = this.targetOf(this.shown.chatId());
      if (target && target.token !== this.handledToken) {
        this.handledToken = target.token;
        untracked(() => this.followTarget(target));
      }
    });
  }

  /** Whether the chat is shown for the sake of one message. */
  leads(chatId: string): boolean {
    return (
      this.targetOf(chatId) !== undefined ||
      Boolean(this.chats.channelMap().get(chatId)?.isLoadingParticularMessage)
    );
  }

  private targetOf(chatId: string | undefined): ContextMessageTarget | undefined {
    const target = this.context.messageTarget();
    return target?.chatId === chatId ? target : undefined;
  }

  /** Shows the message that the screen around the view has asked for. */
  private followTarget({ chatId, messageId }: ContextMessageTarget): void {
    const target = this.shown.messages().find(({ id }) => id === messageId);
    if (!target) {
      this.logger.warn('[Channel] jumpToTargetMessage: message not loaded', chatId, messageId);
      this.chats.completeMessageJump(chatId);
      return;
    }
    if (!target.vm?.isScrollTarget) {
      this.chats.setQuickScrollTarget(chatId, messageId);
    }
    if (this.list.scrollToMessageId(messageId)) {
      this.chats.completeMessageJump(chatId);
    } else {
      this.start(chatId);
    }
  }

  private start(chatId: string): void {
    this.isUnderWay.set(true);
    this.paging.pause();
    if (this.chatId !== chatId) {
      this.chatId = chatId;
      this.attempt(chatId, 0);
    }
  }

  private attempt(chatId: string, retries: number): void {
    this.later(ATTEMPT_PAUSE_MS, () =>
      this.perf.track(`[Channel] scrollToMessage attempt ${retries}`, () => this.lead(chatId, retries)),
    );
  }

  private lead(chatId: string, retries: number): void {
    if (this.shown.chatId() !== chatId) {
      this.end(chatId);
      return;
    }
    const target = this.shown.messages().find(({ vm }) => vm?.isScrollTarget || vm?.isQuickScrollTarget);
    const row = target && this.list.rowOf(target.id);
    if (row) {
      row.scrollIntoView({ block: 'center' });
      this.keepInPlace(row);
      this.end(chatId);
    } else if (this.shown.messages().length === 0 && this.shown.chat()?.isLoadingParticularMessage) {
      // The messages around the target are still being loaded; that doesn't count as a failed attempt.
      this.attempt(chatId, retries);
    } else if (retries < MAX_RETRIES) {
      this.attempt(chatId, retries + 1);
    } else {
      this.logger.error(
        '[Channel] scrollToMessage: Max retry attempts reached, could not scroll to message',
        chatId,
      );
      this.end(chatId);
    }
  }

  /**
   * Scrolls there once more, since rows that are only now drawn may push the message away. Somebody who scrolls
   * meanwhile has seen it.
   */
  private keepInPlace(row: HTMLElement): void {
    const scrolls = merge(...SCROLLING.map((name) => fromEvent(row.ownerDocument, name)));
    timer(ATTEMPT_PAUSE_MS)
      .pipe(takeUntil(scrolls), takeUntilDestroyed(this.lifetime))
      .subscribe(() => row.scrollIntoView({ block: 'center' }));
  }

  private end(chatId: string): void {
    this.chats.completeMessageJump(chatId);
    if (this.chatId !== chatId) {
      // Another jump has begun meanwhile.
      return;
    }
    this.chatId = undefined;
    this.later(ATTEMPT_PAUSE_MS, () => this.isUnderWay.set(this.chatId !== undefined));
    this.later(DEAF_MS, () => {
      if (this.chatId === undefined) {
        this.paging.resume();
      }
    });
  }

  private later(delay: number, run: () => void): void {
    const timer = setTimeout(() => {
      this.timers.delete(timer);
      run();
    }, delay);
    this.timers.add(timer);
  }
}

import { DestroyRef, Signal, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, throttleTime } from 'rxjs';

import { DateUtils } from '@client/core/dates/date-utils';
import { LoggerService } from '@client/core/logging/logger.service';
import { ChatMessage } from '@client/core/records/chat-records';

import { ContextMessageTarget } from '../../state/conversation/channel-context';
import { HalvioDataState } from '../../state/halvio-data-state';
import { PAGE_SIZE } from '../../store/messages/message-cache';

const PAGE_PAUSE_MS = 800;
const ATTEMPT_PAUSE_MS = 300;
const MAX_RETRIES = 5;
/** After a jump the edges of the list mean nothing for a while: rows are still being drawn. */
const DEAF_AFTER_JUMP_MS = 1500;

/** What of the view the scrolling needs. */
export interface ScrolledConversation {
  readonly chatId: Signal<string | undefined>;
  readonly messages: Signal<readonly ChatMessage[]>;
  readonly hasNewerMessagesToLoad: Signal<boolean>;
  container(): HTMLElement | undefined;
  /** Scrolls a row of the list to the middle; false when it isn't there. */
  scrollToRow(messageId: string): boolean;
}

/** Pages through a chat's history without moving what is being read, and leads to single messages. */
export class ConversationScroll {
  private readonly chats = inject(HalvioDataState);
  private readonly logger = inject(LoggerService);

  readonly isJumpingToMessage = signal(false);
  /** The list must not follow its bottom while newer pages are put there. */
  readonly isLoadingNextMessages = signal(false);

  private listensToEdges = true;
  private readonly olderPages = new Subject<void>();
  private readonly newerPages = new Subject<void>();
  private firstMessageId: string | undefined;
  private shownChatId: string | undefined;
  private readonly timers = new Set<ReturnType<typeof setTimeout>>();

  constructor(private readonly view: ScrolledConversation) {
    const throttled = throttleTime<void>(PAGE_PAUSE_MS);
    this.olderPages.pipe(throttled, takeUntilDestroyed()).subscribe(() => this.loadPage('older'));
    this.newerPages.pipe(throttled, takeUntilDestroyed()).subscribe(() => this.loadPage('newer'));
    inject(DestroyRef).onDestroy(() => this.timers.forEach(clearTimeout));
    // Runs before the rows are drawn, so the place of the row being read can still be taken.
    effect(() => this.keepPlace(this.view.messages(), this.view.chatId()));
  }

  nearTop(): void {
    if (this.listensToEdges) {
      this.olderPages.next();
    }
  }

  nearBottom(): void {
    if (this.listensToEdges && this.view.hasNewerMessagesToLoad()) {
      this.newerPages.next();
    }
  }

  scrollToBottom(): void {
    this.later(ATTEMPT_PAUSE_MS, () => {
      const container = this.view.container();
      if (container) {
        container.scrollTop = container.scrollHeight;
      }
    });
  }

  async jumpToLatest(): Promise<void> {
    const chatId = this.view.chatId();
    if (chatId) {
      await this.chats.reloadChannelFromLatest(chatId);
      this.scrollToBottom();
    }
  }

  /** The page around a message has been asked for; its row appears soon. */
  startJump(chatId: string): void {
    this.isJumpingToMessage.set(true);
    this.attemptJump(chatId, 0);
  }

  /** A message that whoever embeds the view wants to show. */
  jumpToTarget({ chatId, messageId }: ContextMessageTarget): void {
    const target = this.view.messages().find(({ id }) => id === messageId);
    if (!target) {
      this.logger.warn('[Channel] jumpToTargetMessage: message not loaded', chatId, messageId);
      this.chats.completeMessageJump(chatId);
      return;
    }
    if (!target.vm?.isScrollTarget) {
      this.chats.setQuickScrollTarget(chatId, messageId);
    }
    if (this.view.scrollToRow(messageId)) {
      this.chats.completeMessageJump(chatId);
    } else {
      this.startJump(chatId);
    }
  }

  private attemptJump(chatId: string, attempt: number): void {
    this.listensToEdges = false;
    this.later(ATTEMPT_PAUSE_MS, () => {
      if (this.view.chatId() !== chatId) {
        this.endJump(chatId);
        return;
      }
      const target = this.view.messages().find(({ vm }) => vm?.isScrollTarget || vm?.isQuickScrollTarget);
      const row = target && this.rowOf(target.id);
      if (row) {
        row.scrollIntoView({ block: 'center' });
        // Rows around it are only drawn now and may push it away.
        this.later(ATTEMPT_PAUSE_MS, () => row.scrollIntoView({ block: 'center' }));
        this.endJump(chatId);
      } else if (attempt < MAX_RETRIES) {
        this.attemptJump(chatId, attempt + 1);
      } else {
        this.logger.error(
          '[Channel] scrollToMessage: Max retry attempts reached, could not scroll to message',
        );
        this.endJump(chatId);
      }
    });
  }

  private endJump(chatId: string): void {
    this.chats.completeMessageJump(chatId);
    this.later(DEAF_AFTER_JUMP_MS, () => (this.listensToEdges = true));
    this.later(ATTEMPT_PAUSE_MS, () => this.isJumpingToMessage.set(false));
  }

  private async loadPage(direction: 'older' | 'newer'): Promise<void> {
    const chatId = this.view.chatId();
    const times = this.view
      .messages()
      .filter(
        ({ vm, createdDateTime }) =>
          !vm?.isEphemeral && DateUtils.toPlausibleMs(createdDateTime) !== undefined,
      )
      .map(({ createdDateTime }) => createdDateTime);
    const timestampStart = direction === 'older' ? times[0] : times.at(-1);
    if (!chatId || !timestampStart) {
      return;
    }
    this.isLoadingNextMessages.set(direction === 'newer');
    const items = direction === 'older' ? -PAGE_SIZE : PAGE_SIZE;
    await this.chats.loadMessages({ channelId: chatId, request: { items, timestampStart } });
    this.later(500, () => this.isLoadingNextMessages.set(false));
  }

  /** When rows are put in front of the others, the one being read stays where it is on screen. */
  private keepPlace(messages: readonly ChatMessage[], chatId: string | undefined): void {
    const [wasFirst, wasShown] = [this.firstMessageId, this.shownChatId];
    this.firstMessageId = messages[0]?.id;
    this.shownChatId = chatId;
    const grewInFront =
      wasShown === chatId && wasFirst !== this.firstMessageId && messages.some(({ id }) => id === wasFirst);
    const container = untracked(() => this.view.container());
    const reading = grewInFront && container && this.firstRowOnScreen(container);
    if (!reading) {
      return;
    }
    const before = reading.getBoundingClientRect().top;
    requestAnimationFrame(() => {
      container.scrollTop += reading.getBoundingClientRect().top - before;
    });
  }

  private firstRowOnScreen(container: HTMLElement): HTMLElement | undefined {
    const { top } = container.getBoundingClientRect();
    return [...container.querySelectorAll<HTMLElement>('[message-id]')].find(
      (row) => row.getBoundingClientRect().bottom > top,
    );
  }

  private rowOf(messageId: string): HTMLElement | null | undefined {
    return this.view.container()?.querySelector(`[message-id="${CSS.escape(messageId)}"]`);
  }

  private later(delay: number, run: () => void): void {
    const timer = setTimeout(() => {
      this.timers.delete(timer);
      run();
    }, delay);
    this.timers.add(timer);
  }
}

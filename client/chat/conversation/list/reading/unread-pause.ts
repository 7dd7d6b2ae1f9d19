import { Service, signal } from '@angular/core';

import { withMarked } from '@client/core/utils/marked-ids';

const PAUSE_MS = 3000;

/**
 * After somebody marks a chat as unread its messages are still on screen. For a moment no list that shows the
 * chat may take them for read.
 */
@Service()
export class UnreadPause {
  private readonly paused = signal<ReadonlySet<string>>(new Set());
  private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();

  isPaused(chatId: string): boolean {
    return this.paused().has(chatId);
  }

  start(chatId: string): void {
    this.paused.update((paused) => withMarked(paused, [chatId], true));
    clearTimeout(this.timers.get(chatId));
    this.timers.set(
      chatId,
      setTimeout(() => this.paused.update((paused) => withMarked(paused, [chatId], false)), PAUSE_MS),
    );
  }
}

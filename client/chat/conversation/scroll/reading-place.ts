import {
  ElementRef,
  Injector,
  Signal,
  afterNextRender,
  computed,
  effect,
  inject,
  untracked,
} from '@angular/core';

import { AutoScrollDirective } from '@client/ui-kit/scroll/auto-scroll.directive';

import { firstRowOnScreen } from '../list/rows/row-visibility';
import { ShownConversation } from '../view/shown-conversation';

/** Keeps the place in a chat at which somebody reads. Create it in a field: it uses `inject`. */
export class ReadingPlace {
  private readonly shown = inject(ShownConversation);
  private readonly injector = inject(Injector);

  constructor(
    private readonly container: Signal<ElementRef<HTMLElement> | undefined>,
    private readonly follower: Signal<AutoScrollDirective | undefined>,
  ) {
    const firstId = computed(() => this.shown.messages()[0]?.id);
    let before: { chatId?: string; firstId?: string } = {};
    // Runs before the new rows are drawn, while the old place can still be measured.
    effect(() => {
      const now = { chatId: this.shown.chatId(), firstId: firstId() };
      if (before.firstId && now.firstId && now.chatId === before.chatId) {
        this.keep();
      }
      before = now;
    });
  }

  /** Goes to the newest message, and stays there while more arrive. */
  toNewest(): void {
    afterNextRender(() => this.follower()?.forceScrollDown(), { injector: this.injector });
  }

  /** Keeps the row that is being read where it is on screen when older rows are put in front. */
  private keep(): void {
    const container = untracked(this.container)?.nativeElement;
    const row = container && firstRowOnScreen(container);
    if (!row) {
      return;
    }
    // Holds the row by its lower edge: its upper part may lose the author's name when the row before is by
    // the same person. The list itself may move at the same time, as when the news of a lost connection goes.
    const place = () => row.getBoundingClientRect().bottom - container.getBoundingClientRect().top;
    const before = place();
    afterNextRender(
      () => {
        if (row.isConnected) {
          container.scrollTop += place() - before;
        }
      },
      { injector: this.injector },
    );
  }
}

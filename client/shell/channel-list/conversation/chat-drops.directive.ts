/*
 * Finds the chat under a drag and the feature entry that takes the dragged data, and hands the
 * drop to that entry. `over` and `drop` share the lookup in `find`; `over` also keeps `targetId`
 * current so that the list can mark the row, and `leave` and `drop` clear it.
 */
import { Directive, Injector, inject, runInInjectionContext, signal } from '@angular/core';

import { Features } from '@client/core/features/features';
import { DragPath } from '@client/core/window/drag-path';

import { ChatDrop } from '../../shell-places';

/** Goes on a list of chats, each in an element with `data-chat-id`, and lets features take what is dropped on one. */
@Directive({
  selector: '[halvioChatDrops]',
  exportAs: 'halvioChatDrops',
  host: {
    '(dragover)': 'over($event)',
    '(dragleave)': 'leave($event)',
    '(drop)': 'drop($event)',
  },
})
export class ChatDropsDirective {
  private readonly injector = inject(Injector);
  private readonly dragPath = inject(DragPath);
  private readonly entries = inject(Features).at('chatDrops');
  private readonly target = signal<string | undefined>(undefined);
  /** The chat under the pointer that takes what is being dragged. */
  readonly targetId = this.target.asReadonly();

  protected over(event: DragEvent): void {
    const found = this.find(event);
    this.target.set(found?.chatId);
    if (found) {
      // Browsers refuse a drop unless `dragover` is cancelled, so without this `drop` would never
      // fire here.
      event.preventDefault();
      found.data.dropEffect = 'copy';
    }
  }

  protected leave(event: DragEvent): void {
    // `dragleave` also fires when the pointer moves between elements inside the list, which must
    // not clear the mark.
    if (this.dragPath.hasLeft(event)) {
      this.target.set(undefined);
    }
  }

  protected drop(event: DragEvent): void {
    const found = this.find(event);
    this.target.set(undefined);
    if (found) {
      event.preventDefault();
      runInInjectionContext(this.injector, () => found.entry.take(found.data, found.chatId));
    }
  }

  private find({
    target,
    dataTransfer: data,
  }: DragEvent):
    { readonly entry: ChatDrop; readonly chatId: string; readonly data: DataTransfer } | undefined {
    const row = target instanceof Element ? target.closest<HTMLElement>('[data-chat-id]') : null;
    const chatId = row?.dataset['chatId'];
    if (!data || !chatId) {
      return undefined;
    }
    // Goes by type, since browsers withhold the data itself until the drop. The first entry that
    // fits wins, and the context lets `accepts` use `inject`.
    const entry = runInInjectionContext(this.injector, () =>
      this.entries().find(({ type, accepts }) => data.types.includes(type) && accepts(chatId)),
    );
    return entry && { entry, chatId, data };
  }
}

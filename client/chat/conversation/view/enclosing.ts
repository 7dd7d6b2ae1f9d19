import { Injector, Signal, computed, inject, runInInjectionContext, signal } from '@angular/core';

import { Features } from '@client/core/features/features';
import { DragPath } from '@client/core/window/drag-path';

import '../../composer/enclosures/enclosure-kind';
import { ChatDraft } from '../../screen-state/drafts/chat-draft';

/**
 * Takes what is pasted or dragged into a conversation into its draft. Create it in a field: it uses `inject`.
 */
export class Enclosing {
  private readonly injector = inject(Injector);
  private readonly dragPath = inject(DragPath);
  private readonly kinds = inject(Features).at('enclosures');

  readonly takesFiles = computed(() => this.kinds().some(({ paste }) => paste));

  private readonly hoveredType = signal<string | undefined>(undefined);
  /** The component that invites people to drop what they are dragging over the conversation. */
  readonly invitation = computed(
    () => this.kinds().find(({ drop }) => drop && drop.type === this.hoveredType())?.drop?.invitation,
  );
  /** The component that shows the progress of this chat's uploads. */
  readonly progress = computed(() => {
    const chatId = this.draft()?.chatId;
    return runInInjectionContext(this.injector, () =>
      this.kinds().flatMap(({ progress }) => (chatId && progress?.isShown(chatId) ? progress.load : [])),
    );
  });

  constructor(private readonly draft: Signal<ChatDraft | undefined>) {}

  takeFiles(files: readonly File[]): void {
    const draft = this.draft();
    if (draft) {
      const paste = this.kinds().find((kind) => kind.paste)?.paste;
      runInInjectionContext(this.injector, () => paste?.(files, draft));
    }
  }

  /** Follows a drag over the conversation. The browser handles data that no feature takes. */
  drag(event: DragEvent): void {
    const { dataTransfer: data } = event;
    const draft = this.draft();
    const drop = this.kinds().find((kind) => kind.drop && data?.types.includes(kind.drop.type))?.drop;
    if (!data || !draft || !drop) {
      return;
    }
    event.preventDefault();
    this.hoveredType.set(event.type === 'dragover' ? drop.type : undefined);
    if (event.type === 'drop') {
      runInInjectionContext(this.injector, () => drop.take(data, draft));
    }
  }

  /** Ends the invitation when the pointer has left the whole conversation, not just one element in it. */
  leave(event: DragEvent): void {
    if (this.dragPath.hasLeft(event)) {
      this.hoveredType.set(undefined);
    }
  }
}

import { Injector, Signal, computed, inject, runInInjectionContext } from '@angular/core';

import { Features } from '@client/core/features/features';

import '../../composer/enclosures/enclosure-kind';
import { ChatDraft } from '../../state/drafts/chat-draft';

/**
 * Takes what is pasted or dragged into a conversation into its draft. Create it in a field: it uses `inject`.
 */
export class Enclosing {
  private readonly injector = inject(Injector);
  private readonly kinds = inject(Features).at('enclosures');

  readonly takesFiles = computed(() => this.kinds().some(({ paste }) => paste));

  constructor(private readonly draft: Signal<ChatDraft | undefined>) {}

  takeFiles(files: readonly File[]): void {
    const draft = this.draft();
    if (draft) {
      const paste = this.kinds().find((kind) => kind.paste)?.paste;
      runInInjectionContext(this.injector, () => paste?.(files, draft));
    }
  }

  /** What no feature takes here is left to the browser. */
  drag(event: DragEvent): void {
    const { dataTransfer: data } = event;
    const draft = this.draft();
    const drop = this.kinds().find((kind) => kind.drop && data?.types.includes(kind.drop.type))?.drop;
    if (!data || !draft || !drop) {
      return;
    }
    event.preventDefault();
    if (event.type === 'drop') {
      runInInjectionContext(this.injector, () => drop.take(data, draft));
    }
  }
}

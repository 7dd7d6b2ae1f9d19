import { DOCUMENT, Injectable, inject } from '@angular/core';

/** Follows what is dragged over the page, since Safari doesn't say where a drag that leaves an element goes on to. */
@Injectable({ providedIn: 'root' })
export class DragPath {
  private entered: EventTarget | null = null;

  constructor() {
    const follow = ({ target }: Event) => (this.entered = target);
    inject(DOCUMENT).addEventListener('dragenter', follow, { capture: true });
  }

  /** Whether a `dragleave` event leaves the whole element that listens for it, not just one inside. */
  hasLeft({ currentTarget, relatedTarget, target }: DragEvent): boolean {
    // Safari names no next element, but it enters that one before it leaves the last. If nothing was entered, the drag
    // has left the window.
    const next = relatedTarget ?? (this.entered === target ? null : this.entered);
    return !(currentTarget as Node).contains(next as Node | null);
  }
}

/*
 * Hands the drag events of an element to LibraryMoves, which decides whether the row may land and
 * keeps the key of the marked folder. The highlight is derived from that one key, so marking a
 * folder unmarks the one before.
 */
import { Directive, computed, inject, input } from '@angular/core';

import { DragPath } from '@client/core/window/drag-path';

import { LibraryDropTarget, LibraryMoves } from './library-moves';

/** Lets a dragged row land in the folder that its element shows. Without a target nothing can. */
@Directive({
  selector: '[halvioDropTarget]',
  host: {
    '[class.drop-target]': 'isUnderPointer()',
    '(dragover)': 'over($event)',
    '(dragleave)': 'leave($event)',
    '(drop)': 'drop($event)',
  },
})
export class DropTargetDirective {
  readonly halvioDropTarget = input.required<LibraryDropTarget | undefined>();

  private readonly moves = inject(LibraryMoves);
  private readonly dragPath = inject(DragPath);
  /**
   * Without the check for undefined, an element without a target would light up whenever no folder
   * is marked.
   */
  protected readonly isUnderPointer = computed(() => {
    const key = this.halvioDropTarget()?.key;
    return key !== undefined && key === this.moves.dropTargetKey();
  });

  protected over(event: DragEvent): void {
    const target = this.halvioDropTarget();
    if (target) {
      this.moves.over(target, event);
    }
  }

  protected leave(event: DragEvent): void {
    const target = this.halvioDropTarget();
    // The browser also fires dragleave when the pointer moves onto a child element.
    if (target && this.dragPath.hasLeft(event)) {
      this.moves.leave(target);
    }
  }

  protected drop(event: DragEvent): void {
    const target = this.halvioDropTarget();
    if (target) {
      void this.moves.drop(target, event);
    }
  }
}

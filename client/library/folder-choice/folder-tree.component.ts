import { Component, DOCUMENT, ElementRef, afterRenderEffect, inject, input, output } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { EventUtils } from '@client/core/utils/event-utils';
import { Folder_Fill, IconComponent, Lock_Fill } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';

import { MoveTargetBlock } from '../tree/folder-tree';
import { FolderChoice } from './folder-choice';

const BLOCK_TEXTS: Readonly<Record<MoveTargetBlock, { readonly tag?: string; readonly tooltip: string }>> = {
  Self: { tooltip: "A folder can't move into itself" },
  CurrentLocation: { tag: 'Current location', tooltip: "It's already here" },
  TooDeep: { tag: 'Too deep', tooltip: 'Moving here would go past 3 folder levels' },
};

/** Shows all folders of the library as a tree in which one is chosen. */
@Component({
  selector: 'halvio-folder-tree',
  imports: [IconComponent, LoadStateComponent, MatTooltip],
  templateUrl: './folder-tree.component.html',
  styleUrl: './folder-tree.component.scss',
})
export class FolderTreeComponent {
  readonly choice = input.required<FolderChoice>();
  /** Emitted when somebody has chosen a folder, maybe the same again. */
  readonly chosen = output();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly icons = { Folder_Fill, Lock_Fill };
  protected readonly texts = BLOCK_TEXTS;

  constructor() {
    const document = inject(DOCUMENT);
    // Takes the focus: the dialog has it while the folders load, and nothing has it after a form for a new folder has
    // gone.
    afterRenderEffect(() => {
      if (this.choice().folders() && document.activeElement?.contains(this.host)) {
        this.host.querySelector<HTMLElement>('[tabindex="0"]')?.focus();
      }
    });
  }

  protected select(index: number): void {
    this.choice().select(index);
    this.chosen.emit();
  }

  protected onKey(event: KeyboardEvent): void {
    const choice = this.choice();
    const [focused, last] = [choice.focusedIndex(), choice.targets().length - 1];
    const moves: Partial<Record<string, number>> = {
      ArrowDown: Math.min(last, focused + 1),
      ArrowUp: Math.max(0, focused - 1),
      Home: 0,
      End: last,
    };
    const next = moves[event.key];
    if (next !== undefined) {
      event.preventDefault();
      choice.focusedIndex.set(next);
      this.host.querySelectorAll<HTMLElement>('[role=treeitem]')[next]?.focus();
    } else if ((event.key === 'Enter' || event.key === ' ') && !EventUtils.isComposing(event)) {
      event.preventDefault();
      this.select(focused);
    }
  }
}

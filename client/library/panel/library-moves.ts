import { Injectable, computed, inject, signal } from '@angular/core';

import { BusyIds } from '@client/core/utils/async/busy-ids';
import { LibraryDrag } from '@client/files/library-store/library-drag';
import { libraryPathLabel } from '@client/files/library-store/library-entries';
import { LIBRARY_MAX_DEPTH } from '@common/library/library-rules';
import { LibraryPathEntry } from '@common/protocol/library-records';

import { OrgLibraryActions } from '../state/org-library-actions';
import { OrgLibraryFacade } from '../state/org-library.facade';
import { ItemEntry } from './panel-entries';

/** A folder that a dragged row can land in. */
export interface LibraryDropTarget {
  readonly key: string;
  readonly id: string | null;
  readonly depth: number;
  /** The folders above it, and the folder itself. */
  readonly path: readonly LibraryPathEntry[];
}

/** Follows a row that is dragged from the panel, into another folder or out to a conversation. */
@Injectable()
export class LibraryMoves {
  private readonly library = inject(OrgLibraryFacade);
  private readonly actions = inject(OrgLibraryActions);
  private readonly drag = inject(LibraryDrag);

  private readonly dragged = signal<ItemEntry | undefined>(undefined);
  readonly draggedKey = computed(() => this.dragged()?.key);
  private readonly target = signal<string | undefined>(undefined);
  readonly dropTargetKey = this.target.asReadonly();
  /** The rows that have been dropped and haven't moved yet. */
  readonly movingKeys = new BusyIds();

  /** Whether rows can be moved. Those that a search has found can't, since the folders around them aren't shown. */
  private readonly canMove = computed(() => this.library.canWrite() && !this.library.isFiltering());

  canDrag({ key, item }: ItemEntry): boolean {
    return !this.movingKeys.has(key) && (item.kind === 'File' ? this.library.isOnline() : this.canMove());
  }

  start(entry: ItemEntry, event: DragEvent): void {
    const { dataTransfer: data } = event;
    const { item } = entry;
    if (!data || !this.canDrag(entry)) {
      event.preventDefault();
      return;
    }
    if (item.kind === 'File') {
      const { id: libraryFileId, fileName, fileSize } = item.file;
      this.drag.start({ libraryFileId, fileName, fileSize }, data);
      data.effectAllowed = this.canMove() ? 'copyMove' : 'copy';
    } else {
      data.setData('text/plain', item.folder.name);
      data.effectAllowed = 'move';
    }
    if (this.canMove()) {
      this.dragged.set(entry);
    }
  }

  end(): void {
    this.drag.end();
    this.dragged.set(undefined);
    this.target.set(undefined);
  }

  /** Marks the folder under the pointer if the row may land there. */
  over(target: LibraryDropTarget, event: DragEvent): void {
    const { dataTransfer: data } = event;
    if (data && this.accepts(target)) {
      event.preventDefault();
      event.stopPropagation();
      data.dropEffect = 'move';
      this.target.set(target.key);
    }
  }

  leave({ key }: LibraryDropTarget): void {
    this.target.update((current) => (current === key ? undefined : current));
  }

  async drop(target: LibraryDropTarget, event: DragEvent): Promise<void> {
    const dragged = this.dragged();
    if (!dragged || !this.accepts(target)) {
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    this.end();
    const { key, item } = dragged;
    await this.movingKeys.during([key], () => this.actions.moveTo(item, target.id, libraryPathLabel(target)));
  }

  private accepts({ id, depth }: LibraryDropTarget): boolean {
    const item = this.dragged()?.item;
    if (
      !item ||
      !this.canMove() ||
      id === this.library.currentFolderId() ||
      this.movingKeys.has(`folder:${id}`)
    ) {
      return false;
    }
    if (item.kind === 'File') {
      return true;
    }
    const height = item.folder.childFolderCount > 0 ? 2 : 1;
    return id !== item.folder.id && depth + height <= LIBRARY_MAX_DEPTH;
  }
}

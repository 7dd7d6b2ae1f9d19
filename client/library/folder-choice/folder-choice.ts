import { computed, inject, signal } from '@angular/core';

import { libraryPathLabel } from '@client/files/library-store/library-entries';
import { LibraryFolder } from '@common/protocol/library-records';

import { OrgLibraryFacade } from '../state/org-library.facade';
import { MoveSubject, buildMoveTargets, folderPathFromList } from '../tree/folder-tree';

/** All folders of the library and the one that is chosen among them. Create it in a field: it uses `inject`. */
export class FolderChoice {
  private readonly library = inject(OrgLibraryFacade);

  private readonly loaded = signal<readonly LibraryFolder[] | undefined>(undefined);
  readonly folders = this.loaded.asReadonly();
  private readonly failed = signal(false);
  readonly hasFailed = this.failed.asReadonly();

  readonly targets = computed(() => {
    const folders = this.folders();
    return folders ? buildMoveTargets(this.subject, folders) : [];
  });
  private readonly selectedIndex = signal<number | undefined>(undefined);
  readonly selected = computed(() => this.targets()[this.selectedIndex() ?? -1]);
  readonly focusedIndex = signal(0);

  /** The path of the chosen folder, such as "Org Library / Contracts". */
  readonly label = computed(() =>
    libraryPathLabel({ path: folderPathFromList(this.selected()?.id ?? null, this.folders() ?? []) }),
  );

  constructor(
    private readonly subject: MoveSubject,
    firstIndex?: number,
  ) {
    this.selectedIndex.set(firstIndex);
    void this.load();
  }

  /** Chooses the folder with this id once it is there. */
  async load(folderId?: string): Promise<void> {
    this.failed.set(false);
    try {
      this.loaded.set(await this.library.getAllFolders());
    } catch {
      this.failed.set(true);
    }
    const index = folderId ? this.targets().findIndex(({ id }) => id === folderId) : -1;
    if (index >= 0) {
      this.select(index);
    }
  }

  select(index: number): void {
    this.focusedIndex.set(index);
    if (!this.targets()[index]?.block) {
      this.selectedIndex.set(index);
    }
  }
}

import { Injector, computed, effect, inject, signal, untracked } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { waitUntil } from '@client/core/utils/async/wait-until';

import { HalvioFilesFacade } from '../halvio-files.facade';
import { FilePreviewData, PreviewEntry } from './file-preview-data';

export type Direction = 'next' | 'prev';

const LONGEST_WAIT_MS = 60_000;

/**
 * Holds the list of files that the previewer steps through and the current entry. Create it in a field
 * initializer.
 */
export class PreviewNavigation {
  private readonly data = inject<FilePreviewData>(MAT_DIALOG_DATA);
  private readonly files = inject(HalvioFilesFacade);
  private readonly injector = inject(Injector);
  private readonly sequence = this.data.sequence;

  private readonly shown = signal<PreviewEntry>({
    key: this.data.startingKey ?? this.data.startingFileId,
    fileId: this.data.startingFileId,
  });
  readonly current = this.shown.asReadonly();
  /** The direction of the last step; undefined when the previous file was removed. */
  readonly direction = signal<Direction | undefined>(undefined);

  readonly entries = computed((): readonly PreviewEntry[] => {
    if (this.sequence) {
      return this.sequence.items();
    }
    const ids = this.data.fileIds?.() ?? [this.current().fileId];
    return ids.filter((id) => this.files.fileMap().has(id)).map((id) => ({ key: id, fileId: id }));
  });
  private readonly index = computed(() => this.entries().findIndex(({ key }) => key === this.current().key));
  private readonly isLastEntry = computed(
    () => this.index() >= 0 && this.index() === this.entries().length - 1,
  );
  private readonly hasMore = computed(() => this.sequence?.hasMore() ?? false);

  readonly canGoPrevious = computed(() => this.index() > 0);
  readonly canGoNext = computed(() => this.index() >= 0 && (!this.isLastEntry() || this.hasMore()));
  readonly isLoadingNext = computed(() => this.isLastEntry() && (this.sequence?.isLoadingMore() ?? false));

  /** Counts the steps. A step that is overtaken by another one while its file is prepared shows nothing. */
  private newestStep = 0;
  private autoLoadedKey: string | undefined;

  constructor(
    private readonly onShow: (entry: PreviewEntry) => void,
    private readonly onEmpty: () => void,
  ) {
    this.followRemovedFiles();
    if (this.sequence) {
      effect(() => this.prepareNeighbours());
    }
  }

  handleGoPrevious(): void {
    const entry = this.entries()[this.index() - 1];
    if (entry) {
      void this.navigate(entry, 'prev');
    }
  }

  handleGoNext(): void {
    const entry = this.entries()[this.index() + 1];
    if (entry && this.index() >= 0) {
      void this.navigate(entry, 'next');
    } else if (this.canGoNext()) {
      void this.goNextAfterLoadingMore();
    }
  }

  private async goNextAfterLoadingMore(): Promise<void> {
    const step = ++this.newestStep;
    if (this.isLoadingNext()) {
      await waitUntil(() => !this.isLoadingNext(), LONGEST_WAIT_MS, this.injector);
    } else {
      await this.sequence?.loadMore().catch(() => undefined);
    }
    const entry = this.entries()[this.index() + 1];
    if (step === this.newestStep && entry && this.index() >= 0) {
      await this.navigate(entry, 'next');
    }
  }

  private async navigate(entry: PreviewEntry, direction?: Direction): Promise<void> {
    const step = ++this.newestStep;
    // If the file can't be had, its entry is skipped in the same way as that of a removed file.
    await this.sequence?.prepare(entry.key).catch(() => undefined);
    if (step === this.newestStep) {
      this.onShow(entry);
      this.direction.set(direction);
      this.shown.set(entry);
    }
  }

  private prepareNeighbours(): void {
    const [entries, index, { key }] = [this.entries(), this.index(), this.current()];
    if (index < 0 || !this.sequence) {
      return;
    }
    if (
      this.isLastEntry() &&
      this.hasMore() &&
      !this.sequence.isLoadingMore() &&
      this.autoLoadedKey !== key
    ) {
      this.autoLoadedKey = key;
      this.sequence.loadMore().catch(() => undefined);
    }
    for (const neighbour of [entries[index - 1], entries[index + 1]]) {
      if (neighbour) {
        this.sequence.prepare(neighbour.key).catch(() => undefined);
      }
    }
  }

  /** When the displayed file is removed, shows the one that takes its place, or reports that none is left. */
  private followRemovedFiles(): void {
    let lastIndex: number | undefined;
    const gone = new Set<string>();
    effect(() => {
      const { fileId } = this.current();
      const entries = this.entries();
      if (this.files.fileMap().has(fileId)) {
        gone.clear();
        lastIndex = this.index() < 0 ? (lastIndex ?? 0) : this.index();
      } else if (lastIndex !== undefined) {
        gone.add(fileId);
        const others = entries.filter((entry) => !gone.has(entry.fileId));
        const entry = others[Math.min(lastIndex, others.length - 1)];
        untracked(() => (entry ? void this.navigate(entry) : this.onEmpty()));
      }
    });
  }
}

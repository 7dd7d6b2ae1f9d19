import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, ElementRef, computed, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { Subject, debounceTime } from 'rxjs';

import { LoadStatus } from '@client/core/facade/loader';
import { FileUtils } from '@client/core/files/file-utils';
import { LibraryAttachment } from '@client/files/library-store/library-drag';
import { AttachmentUtils } from '@client/files/records/attachment-utils';
import { DialogData } from '@client/ui-kit/dialog/dialog-data';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import {
  Chevron_Right,
  Folder_Fill,
  Folder_Outline,
  Icon,
  IconComponent,
  Search,
} from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { LibraryFile, LibraryPathEntry } from '@common/protocol/library-records';

import { LibraryFileIconComponent } from '../panel/library-file-icon.component';
import { OneClickDirective } from '../panel/one-click.directive';
import { OrgLibraryFacade } from '../state/org-library.facade';

const SEARCH_DELAY_MS = 250;

export interface LibraryPickerData extends DialogData {
  /** The number of files that the message can still take. */
  readonly maxSelections: number;
  /** The conversation that gets the files, as in "shared to #design". */
  readonly destination: string;
}

interface FolderRow {
  readonly key: string;
  readonly folder: LibraryPathEntry;
}

interface FileRow {
  readonly key: string;
  readonly file: LibraryFile;
  readonly icon: Icon;
  readonly detail: string;
}

type PickerRow = FolderRow | FileRow;

/** Picks files of the library that go out with a message. */
@Component({
  selector: 'halvio-library-file-picker-dialog',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    DialogComponent,
    IconComponent,
    InputFieldDirective,
    LibraryFileIconComponent,
    LoadStateComponent,
    OneClickDirective,
  ],
  templateUrl: './file-picker-dialog.component.html',
  styleUrl: './file-picker-dialog.component.scss',
})
export class FilePickerDialogComponent {
  protected readonly data = inject<LibraryPickerData>(MAT_DIALOG_DATA);
  protected readonly dialog = inject<MatDialogRef<unknown, readonly LibraryAttachment[]>>(MatDialogRef);
  private readonly library = inject(OrgLibraryFacade);
  protected readonly icons = { Chevron_Right, Folder_Fill, Folder_Outline, Search };
  private readonly search = viewChild.required<ElementRef<HTMLInputElement>>('search');

  protected readonly state = signal<LoadStatus>('loading');
  private readonly path = signal<readonly LibraryPathEntry[]>([]);
  private readonly folderRows = signal<readonly LibraryPathEntry[]>([]);
  private readonly fileViews = signal<readonly LibraryFile[]>([]);
  protected readonly query = signal('');
  /** The picked files in their order. They stay picked in other folders and searches. */
  private readonly selected = signal<readonly LibraryFile[]>([]);
  /** The number of the latest request, whose answer alone is shown. */
  private request = 0;
  private readonly searches = new Subject<string>();

  protected readonly selectedIds = computed(() => new Set(this.selected().map(({ id }) => id)));
  protected readonly isSearching = computed(() => this.query().trim() !== '');
  protected readonly crumbs = computed(() => [{ id: null, name: 'Org Library' }, ...this.path()]);
  protected readonly rows = computed((): readonly PickerRow[] => [
    ...(this.isSearching() ? [] : this.folderRows()).map((folder) => ({ key: folder.id, folder })),
    ...this.fileViews().map((file) => ({
      key: file.id,
      file,
      icon: AttachmentUtils.fileTypeIcon(file.mimeType),
      detail: FileUtils.formatFileSize(file.fileSize),
    })),
  ]);
  protected readonly keyOf = (_: number, { key }: PickerRow): string => key;

  private readonly room = computed(() => Math.max(0, this.data.maxSelections - this.selected().length));
  protected readonly isFull = computed(() => this.room() === 0);
  protected readonly primaryLabel = computed(() =>
    this.selected().length > 1 ? `Attach ${this.selected().length} files` : 'Attach',
  );
  protected readonly limitNote = computed(() => {
    const room = this.room();
    if (room === 0) {
      return "You can't attach any more files to this message.";
    }
    return room === 1
      ? 'You can attach 1 more file to this message.'
      : `You can attach up to ${room} more files to this message.`;
  });

  constructor() {
    this.searches
      .pipe(debounceTime(SEARCH_DELAY_MS), takeUntilDestroyed())
      .subscribe((text) => void this.find(text));
    void this.open([]);
  }

  protected openCrumb(index: number): void {
    void this.open(this.path().slice(0, index));
  }

  protected openFolder({ id, name }: LibraryPathEntry): void {
    void this.open([...this.path(), { id, name }]);
  }

  /** Shows the folder again, also after a search. */
  protected reopen(): void {
    void this.open(this.path());
  }

  /** Moves the focus, since the button disappears. */
  protected retry(): void {
    this.reopen();
    this.search().nativeElement.focus();
  }

  protected changeQuery(text: string): void {
    this.query.set(text);
    if (this.isSearching()) {
      this.state.set('loading');
      // A folder that still loads must not show up as the result.
      this.request++;
      this.searches.next(text.trim());
    } else {
      this.reopen();
    }
  }

  protected toggle(file: LibraryFile): void {
    if (this.selectedIds().has(file.id)) {
      this.selected.update((files) => files.filter(({ id }) => id !== file.id));
    } else if (!this.isFull()) {
      this.selected.update((files) => [...files, file]);
    }
  }

  protected attach(): void {
    this.dialog.close(
      this.selected().map(({ id: libraryFileId, fileName, fileSize }) => ({
        libraryFileId,
        fileName,
        fileSize,
      })),
    );
  }

  private async open(path: readonly LibraryPathEntry[]): Promise<void> {
    this.query.set('');
    this.path.set(path);
    await this.load(async () => {
      const { folders, files } = await this.library.browseFolder(path.at(-1)?.id ?? null);
      return { folders, files };
    });
  }

  private async find(text: string): Promise<void> {
    if (text !== this.query().trim()) {
      return;
    }
    await this.load(async () => {
      const { results } = await this.library.searchForPicker(text);
      return { files: results.flatMap((result) => (result.itemType === 'File' ? [result.file] : [])) };
    });
  }

  private async load(
    read: () => Promise<{
      readonly folders?: readonly LibraryPathEntry[];
      readonly files: readonly LibraryFile[];
    }>,
  ): Promise<void> {
    const request = ++this.request;
    this.state.set('loading');
    try {
      const { folders, files } = await read();
      if (request === this.request) {
        this.folderRows.update((before) => folders ?? before);
        this.fileViews.set(files);
        this.state.set('there');
      }
    } catch {
      if (request === this.request) {
        this.state.set('failed');
      }
    }
  }
}

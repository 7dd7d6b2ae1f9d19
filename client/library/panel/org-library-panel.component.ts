import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import {
  Component,
  ElementRef,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { EventUtils } from '@client/core/utils/event-utils';
import { StringUtils } from '@client/core/utils/string-utils';
import { DragPath } from '@client/core/window/drag-path';
import { FileDropzoneComponent } from '@client/files/composer/file-dropzone.component';
import { filesIn, foldersRefused, pickFiles } from '@client/files/composer/offered-files';
import { PanelHeaderComponent } from '@client/ui-kit/aside/panel-header.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import {
  FolderAdd_Outline,
  Folder_Duotone,
  Folder_Outline,
  IconComponent,
  NoConnection_Duotone,
  Search,
  Upload,
} from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { KeepRowFocusDirective } from '@client/ui-kit/scroll/keep-row-focus.directive';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { OrgLibraryPanelFacade } from '../state/org-library-panel.facade';
import { OrgLibraryActions } from '../state/org-library-actions';
import { OrgLibraryFacade } from '../state/org-library.facade';
import { OrgLibraryUploadsFacade } from '../uploads/org-library-uploads.facade';
import { LibraryBreadcrumbsComponent } from './library-breadcrumbs.component';
import { LibraryMoves } from './library-moves';
import { LibraryRowComponent } from './library-row.component';
import { NewFolderRowComponent } from './new-folder-row.component';
import { OneClickDirective } from './one-click.directive';
import { PanelEntry, foundEntries, listedEntries } from './panel-entries';
import { UploadRowComponent } from './upload-row.component';

/** The org's folders and files, beside any conversation. */
@Component({
  selector: 'halvio-org-library-panel',
  imports: [
    ButtonComponent,
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    FileDropzoneComponent,
    IconComponent,
    InputFieldDirective,
    KeepRowFocusDirective,
    LibraryBreadcrumbsComponent,
    LibraryRowComponent,
    LoadStateComponent,
    MatTooltip,
    NewFolderRowComponent,
    OneClickDirective,
    PanelHeaderComponent,
    UploadRowComponent,
  ],
  templateUrl: './org-library-panel.component.html',
  styleUrl: './org-library-panel.component.scss',
  providers: [LibraryMoves],
  host: {
    '(dragover)': 'onDragOver($event)',
    '(dragleave)': 'onDragLeave($event)',
    '(drop)': 'onDrop($event)',
  },
})
export class OrgLibraryPanelComponent {
  protected readonly library = inject(OrgLibraryFacade);
  protected readonly panel = inject(OrgLibraryPanelFacade);
  private readonly uploads = inject(OrgLibraryUploadsFacade);
  private readonly actions = inject(OrgLibraryActions);
  private readonly moves = inject(LibraryMoves);
  private readonly dragPath = inject(DragPath);
  private readonly toasts = inject(NotificationService);
  private readonly searchField = viewChild.required<ElementRef<HTMLInputElement>>('search');
  protected readonly icons = {
    FolderAdd_Outline,
    Folder_Duotone,
    Folder_Outline,
    NoConnection_Duotone,
    Search,
    Upload,
  };

  protected readonly folderName = computed(() => this.library.currentFolder()?.name ?? 'Org Library');
  protected readonly filter = computed(() => this.library.filterText().trim());
  protected readonly banner = computed(() => {
    if (!this.library.isOnline()) {
      return "You're offline. Showing files from your last visit. Uploads and changes are paused until you reconnect.";
    }
    return this.library.canManage() === false
      ? 'You can view and download these files. Library managers can add and change them.'
      : undefined;
  });
  protected readonly noNewFolder = computed(() => {
    if (!this.library.isOnline()) {
      return "You're offline";
    }
    return this.library.isAtMaxDepth() ? 'Folders can only be 3 levels deep' : undefined;
  });

  /** Whether the row for a new folder shows. It closes when the person goes to another folder. */
  protected readonly isCreatingFolder = linkedSignal({
    source: this.library.currentFolderId,
    computation: () => false,
  });
  protected readonly isHovered = signal(false);

  protected readonly found = computed(() => foundEntries(this.library.searchResults()?.results ?? []));
  protected readonly resultCount = computed(
    () => `${StringUtils.count(this.library.searchResults()?.totalCount ?? 0, 'result')} in Org Library`,
  );
  private readonly listed = computed(() => {
    const view = this.library.currentView();
    return view ? listedEntries(view, this.uploads.rowsForFolder(this.library.currentFolderId())) : [];
  });
  protected readonly entries = computed((): readonly PanelEntry[] =>
    this.library.isFiltering() ? this.found() : this.listed(),
  );
  protected readonly keys = computed(() => this.entries().map(({ key }) => key));
  protected readonly isEmpty = computed(
    () => Boolean(this.library.currentView()) && !this.listed().length && !this.isCreatingFolder(),
  );
  protected readonly isLoading = computed(() =>
    this.library.isFiltering()
      ? this.library.searchState() === 'Loading' && !this.found().length
      : this.library.loadState() === 'Loading' && !this.library.currentView(),
  );
  protected readonly keyOf = (_: number, { key }: PanelEntry): string => key;

  constructor() {
    void this.library.start();
    effect(() => {
      if (this.uploads.currentConflict()) {
        untracked(() => void this.actions.resolveNextConflict());
      }
    });
  }

  /** Escape clears the search first. In an empty field it has the meaning that it has for the page. */
  protected onEscape(event: Event): void {
    if (this.library.isFiltering() && !EventUtils.isComposing(event as KeyboardEvent)) {
      event.stopPropagation();
      this.library.clearFilter();
    }
  }

  protected startNewFolder(): void {
    if (!this.noNewFolder() && this.library.canWrite()) {
      this.library.clearFilter();
      this.isCreatingFolder.set(true);
    }
  }

  protected pickFiles(): void {
    const folderId = this.library.currentFolderId();
    if (this.library.canWrite()) {
      pickFiles(({ files }) => this.uploads.upload(files, folderId));
    }
  }

  /** Moves the focus, since the button disappears. */
  protected retry(): void {
    void this.library.retry();
    this.searchField().nativeElement.focus();
  }

  protected onDragOver(event: DragEvent): void {
    const { dataTransfer: data } = event;
    if (!data || !this.library.currentView()) {
      return;
    }
    if (this.moves.draggedKey()) {
      event.preventDefault();
      data.dropEffect = 'none';
    } else if (data.types.includes('Files')) {
      event.preventDefault();
      data.dropEffect = this.library.canWrite() ? 'copy' : 'none';
      this.isHovered.set(true);
    }
  }

  protected onDragLeave(event: DragEvent): void {
    if (this.dragPath.hasLeft(event)) {
      this.isHovered.set(false);
    }
  }

  protected onDrop(event: DragEvent): void {
    const { dataTransfer: data } = event;
    this.isHovered.set(false);
    if (data?.types.includes('Files')) {
      event.preventDefault();
      const offered = filesIn(data);
      if (this.library.canWrite()) {
        this.uploads.upload(offered.files, this.library.currentFolderId());
        const refusal = foldersRefused(offered);
        if (refusal) {
          this.toasts.showError(refusal);
        }
      }
    }
  }
}

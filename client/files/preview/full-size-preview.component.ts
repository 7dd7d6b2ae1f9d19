import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, computed, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialogRef, MatDialogTitle } from '@angular/material/dialog';
import { MatTooltip } from '@angular/material/tooltip';

import { EventUtils } from '@client/core/utils/event-utils';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Chevron_Left, Chevron_Right, Close_Large, Overflow, Save } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { FileUploadStatus } from '@common/protocol/chat-enums';

import { HalvioFilesFacade } from '../halvio-files.facade';
import { SyncFacade } from '../players/sync.facade';
import { AttachmentUtils } from '../records/attachment-utils';
import { FileEntity } from '../records/file-records';
import { PreviewEntry } from './file-preview-data';
import { libraryCommands } from './library-commands';
import { PreviewContent } from './preview-content';
import { PreviewNavigation } from './preview-navigation';
import { PreviewStageComponent } from './preview-stage.component';

/** Fills the window with one file at a time out of the files of a message or a list. */
@Component({
  selector: 'halvio-full-size-preview',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    CdkMenu,
    CdkMenuItem,
    CdkMenuTrigger,
    ListItemComponent,
    MatDialogTitle,
    MatTooltip,
    PreviewStageComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './full-size-preview.component.html',
  styleUrl: './full-size-preview.component.scss',
})
export class FullSizePreviewComponent {
  private readonly files = inject(HalvioFilesFacade);
  private readonly sync = inject(SyncFacade);
  protected readonly content = inject(PreviewContent);
  private readonly dialogRef = inject<MatDialogRef<unknown>>(MatDialogRef);

  protected readonly icons = { Chevron_Left, Chevron_Right, Close_Large, Overflow, Save };
  protected readonly navigation = new PreviewNavigation(
    (entry) => this.show(entry),
    () => this.close(),
  );
  protected readonly file = computed(() => this.files.fileMap().get(this.navigation.current().fileId));
  protected readonly menuItems = libraryCommands(this.file, () => this.close());

  constructor() {
    // Listens to the dialog and not to an element: a focused "Next file" button disappears at the last file.
    this.dialogRef
      .keydownEvents()
      .pipe(takeUntilDestroyed())
      .subscribe((event) => this.checkForArrowKeys(event));
    let before = this.file();
    effect(() => {
      const file = this.file();
      if (file && before && file.id === before.id && isNewContent(file, before)) {
        untracked(() => this.content.load(file.id));
      }
      before = file;
    });
  }

  protected close(): void {
    this.dialogRef.close();
  }

  protected handleDownload(): void {
    const file = this.file();
    if (file) {
      void this.files.downloadAttachment(file);
    }
  }

  private show({ fileId }: PreviewEntry): void {
    const before = this.file();
    if (AttachmentUtils.hasVideoExtension(before?.fileName) && before) {
      // Pauses the player in the message, which would otherwise go on with the video behind the previewer.
      this.sync.patchPlayback(before.id, { isPlaying: false });
    }
    this.content.load(fileId);
  }

  private checkForArrowKeys(event: KeyboardEvent): void {
    const { canGoPrevious, canGoNext } = this.navigation;
    if (event.key === 'ArrowLeft' && canGoPrevious()) {
      EventUtils.preventBubble(event);
      this.navigation.handleGoPrevious();
    } else if (event.key === 'ArrowRight' && canGoNext()) {
      EventUtils.preventBubble(event);
      this.navigation.handleGoNext();
    }
  }
}

/**
 * Whether the file has new content: its upload has ended, or the library has a new version, which comes without the
 * content of the old one.
 */
const isNewContent = (file: FileEntity, before: FileEntity) =>
  file.libraryVersion !== before.libraryVersion ||
  (file.uploadStatus !== before.uploadStatus && before.uploadStatus === FileUploadStatus.InProgress);

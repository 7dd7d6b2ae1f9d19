import { CdkContextMenuTrigger, CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, effect, inject, input, linkedSignal, signal, untracked } from '@angular/core';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { FileUtils } from '@client/core/files/file-utils';
import { AnimatedImageComponent } from '@client/core/motion/animated-image.component';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { LinkImageContextItemsComponent } from '@client/ui-kit/context-menu/link-image-context-items.component';
import { FileTypes_Error, IconComponent, Overflow, Save, Warning_Fill } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { IsolateMenuStacksDirective } from '@client/ui-kit/menu/isolate-menu-stacks.directive';
import { MenuFocusDirective } from '@client/ui-kit/menu/menu-focus.directive';
import { FileUploadStatus } from '@common/protocol/chat-enums';
import { MessageAttachment } from '@common/protocol/chat-records';

import { HalvioFilesFacade } from '../halvio-files.facade';
import { libraryEntryToChatFile } from '../library-store/library-entries';
import { LibraryFileStore } from '../library-store/library-file-store';
import { AudioPlaybackComponent } from '../players/audio-playback.component';
import { VideoPlaybackComponent } from '../players/video-playback.component';
import { FilePreviewer } from '../preview/file-previewer';
import { libraryCommands } from '../preview/library-commands';
import { AttachmentUtils } from '../records/attachment-utils';
import { DisplayMode, TileSize, shownIdOf } from './attachment-layout';
import { FileCardComponent } from './file-card.component';
import { LinkedCopyComponent } from './linked-copy.component';
import { chipSizeOf, chipViewOf, tileViewOf } from './tile-view';

/**
 * One file of a message: a picture, a player, a document or a row with its name. While the message is being written it
 * is a small chip.
 */
@Component({
  selector: 'halvio-file-download',
  imports: [
    AnimatedImageComponent,
    AudioPlaybackComponent,
    ButtonComponent,
    ButtonNameDirective,
    CdkContextMenuTrigger,
    CdkMenu,
    CdkMenuItem,
    CdkMenuTrigger,
    FileCardComponent,
    IconComponent,
    IsolateMenuStacksDirective,
    LinkImageContextItemsComponent,
    LinkedCopyComponent,
    ListItemComponent,
    LoaderComponent,
    MenuFocusDirective,
    NgTemplateOutlet,
    VideoPlaybackComponent,
  ],
  templateUrl: './file-download.component.html',
  styleUrls: ['./file-texts.scss', './file-download.component.scss'],
})
export class FileDownloadComponent {
  readonly attachment = input.required<MessageAttachment>();
  /** The place that the file has in a message. Chips have a size of their own. */
  readonly size = input<TileSize>();
  readonly channel = input<ChatReference>();
  readonly messageId = input<string>();
  /** All files of its message, to which one can step from this one. */
  readonly siblings = input<readonly MessageAttachment[]>();
  readonly displayMode = input<DisplayMode>('default');
  readonly isAnnouncementFile = input(false);
  /** Shows a chip for a file that is stored already, in the editor of a text that has been sent before. */
  readonly forcePreview = input(false);

  private readonly files = inject(HalvioFilesFacade);
  private readonly library = inject(LibraryFileStore);
  private readonly previewer = inject(FilePreviewer);
  protected readonly icons = { FileTypes_Error, Overflow, Save, Warning_Fill };

  private readonly fileId = computed(() => shownIdOf(this.attachment()));
  private readonly siblingIds = computed(() => (this.siblings() ?? [this.attachment()]).map(shownIdOf));
  protected readonly linkedEntry = computed(() =>
    this.library.fileMap().get(this.attachment().libraryFileId ?? ''),
  );
  protected readonly file = computed(() => this.files.fileMap().get(this.fileId()));
  /** Set when the browser can't read the picture. */
  protected readonly isBroken = linkedSignal({
    source: () => this.file()?.thumbnailSrc,
    computation: () => false,
  });
  protected readonly picture = computed(() => (this.isBroken() ? undefined : this.file()?.thumbnailSrc));
  protected readonly view = computed(() =>
    this.forcePreview()
      ? chipViewOf(this.attachment(), this.file(), this.isBroken())
      : tileViewOf(this.attachment(), this.file(), this.displayMode(), this.isBroken()),
  );
  protected readonly box = computed(() => this.size() ?? chipSizeOf(this.view()));
  /** Only for tiles without a text: in the others the name can be read. */
  protected readonly label = computed(() =>
    ['picture', 'animation'].includes(this.view()) ? this.attachment().fileName : null,
  );

  protected readonly fileSize = computed(() => FileUtils.formatFileSize(this.attachment().fileSize ?? 0));
  protected readonly icon = computed(() => AttachmentUtils.fileTypeIcon(this.attachment().mimeType));
  protected readonly duration = computed(
    () => (this.file() ?? this.attachment()).videoDurationInSeconds ?? 0,
  );
  protected readonly hasFailed = computed(() => this.files.fullSizeFailedIds().has(this.fileId()));
  protected readonly isArriving = computed(
    () => (this.file() ?? this.attachment()).uploadStatus === FileUploadStatus.InProgress,
  );
  /** The progress of the upload, which only the sender of the file knows. */
  protected readonly progress = computed(() =>
    this.isArriving() ? this.files.uploadState().find(({ id }) => id === this.fileId())?.progress : undefined,
  );
  protected readonly canBeUsed = computed(
    () => this.file() !== undefined && !this.forcePreview() && !this.isArriving() && this.view() !== 'failed',
  );
  /**
   * Whether the pointer or the focus has been on the tile. Before that its buttons would only cost time in long lists.
   */
  protected readonly isInUse = signal(!matchMedia('(hover: hover)').matches);
  /** Whether the menu was opened by a right click, which may have hit the picture itself. */
  protected readonly isMenuAtPointer = signal(false);
  protected readonly commands = libraryCommands(this.file, () => undefined);
  private readonly showsWholeFile = computed(() => {
    const { fullSrc, thumbnailSrc } = this.file() ?? {};
    const isPlayed = ['animation', 'audio', 'video'].includes(this.view());
    return fullSrc !== undefined && (isPlayed || fullSrc === thumbnailSrc);
  });

  constructor() {
    effect(() => {
      const [attachment, chat, messageId] = [this.attachment(), this.channel(), this.messageId()];
      const [entry, isAnnouncementFile] = [this.linkedEntry(), this.isAnnouncementFile()];
      untracked(() => {
        const { libraryFileId, uploadedById = '' } = attachment;
        if (entry?.status === 'Available') {
          const file = libraryEntryToChatFile(entry, uploadedById);
          void this.files.registerLibraryFile(file, entry.version ?? 0, { messageId });
        } else if (!libraryFileId && (chat || isAnnouncementFile)) {
          void this.files.registerFile(attachment, { chat, messageId, isAnnouncementFile });
        }
      });
    });
    effect((onCleanup) => {
      if (this.showsWholeFile()) {
        onCleanup(this.files.keepContent(this.fileId()));
      }
    });
  }

  protected loadWhole(): void {
    // The facade has reported a failure, and the players show it.
    this.files.getFullSize(this.fileId()).catch(() => undefined);
  }

  /** Opens the file in the place of the window, where one can step to the other files of the message. */
  protected open(): void {
    this.previewer.open({ startingFileId: this.fileId(), fileIds: this.siblingIds });
  }

  protected download(): void {
    const file = this.file();
    if (file) {
      void this.files.downloadAttachment(file);
    }
  }
}

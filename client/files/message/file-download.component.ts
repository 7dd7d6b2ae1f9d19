import { Component, computed, effect, inject, input, linkedSignal, untracked } from '@angular/core';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { FileUtils } from '@client/core/files/file-utils';
import { FileUploadStatus, PreviewStatus } from '@client/core/records/chat-enums';
import { MessageAttachment } from '@client/core/records/chat-records';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FileTypes_Error, IconComponent, Save, Warning_Fill } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { HalvioFilesFacade } from '../halvio-files.facade';
import { AttachmentUtils } from '../records/attachment-utils';
import { DisplayMode, TileSize, isAudio, isMedia } from './attachment-layout';

/** One file of a message in its place: a picture, a player, a document or a row with its name. */
@Component({
  selector: 'halvio-file-download',
  imports: [ButtonComponent, ButtonNameDirective, IconComponent, LoaderComponent],
  templateUrl: './file-download.component.html',
  styleUrl: './file-download.component.scss',
  host: {
    '[style.aspect-ratio]': 'keepsShape() ? size().width + " / " + size().height : null',
    '[style.height.px]': 'keepsShape() ? null : size().height',
  },
})
export class FileDownloadComponent {
  readonly attachment = input.required<MessageAttachment>();
  readonly size = input.required<TileSize>();
  readonly channel = input<ChatReference>();
  readonly messageId = input<string>();
  /** Who has sent it. */
  readonly authorName = input<string>();
  readonly displayMode = input<DisplayMode>('default');
  readonly isAnnouncementFile = input(false);

  private readonly files = inject(HalvioFilesFacade);
  protected readonly icons = { FileTypes_Error, Save, Warning_Fill };

  private readonly fileId = computed(() => this.attachment().chatFileId);
  protected readonly file = computed(() => this.files.fileMap().get(this.fileId()));
  /** A picture that the browser can't read. */
  protected readonly isBroken = linkedSignal({
    source: () => this.file()?.thumbnailSrc,
    computation: () => false,
  });
  protected readonly picture = computed(() => (this.isBroken() ? undefined : this.file()?.thumbnailSrc));
  protected readonly fileSize = computed(() => FileUtils.formatFileSize(this.attachment().fileSize ?? 0));
  protected readonly icon = computed(() => AttachmentUtils.fileTypeIcon(this.attachment().mimeType));
  protected readonly isArriving = computed(
    () => (this.file() ?? this.attachment()).uploadStatus === FileUploadStatus.InProgress,
  );
  protected readonly progress = computed(
    () => this.files.uploadState().find(({ id }) => id === this.fileId())?.progress,
  );
  protected readonly keepsShape = computed(
    () => this.displayMode() === 'default' && isMedia(this.attachment()) && this.view() !== 'row',
  );

  /** The first that fits holds. */
  protected readonly view = computed(() => {
    const [file, attachment] = [this.file(), this.attachment()];
    const { uploadStatus } = file ?? attachment;
    if (uploadStatus === FileUploadStatus.InError) {
      return 'failed';
    }
    if (this.displayMode() === 'bundledMixedFiles' || isAudio(attachment) || !isMedia(attachment)) {
      return 'row';
    }
    if (this.picture()) {
      return 'picture';
    }
    const isComing = this.isArriving() || (attachment.hasThumbnail && !file?.hasThumbnailFailed);
    return isComing && !this.isBroken() ? 'loading' : 'row';
  });

  constructor() {
    effect(() => {
      const [attachment, chat, messageId] = [this.attachment(), this.channel(), this.messageId()];
      const isAnnouncementFile = this.isAnnouncementFile();
      if (chat || isAnnouncementFile) {
        const place = { chat, messageId, isAnnouncementFile };
        untracked(() => void this.files.registerFile(attachment, place));
      }
    });
  }

  protected download(): void {
    const file = this.file();
    if (file) {
      // A toast tells of a failure.
      this.files.downloadAttachment(file).catch(() => undefined);
    }
  }

  protected readonly isBeingPrepared = computed(
    () => this.file()?.previewStatus === PreviewStatus.Processing,
  );
}

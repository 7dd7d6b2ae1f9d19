import { Signal, computed, inject } from '@angular/core';

import { OwnEnclosures } from '@client/chat/composer/enclosures/composer-enclosures';
import { TOO_MANY_FILES } from '@client/files/composer/attachment-limit';
import { OfferedFiles, pickFiles, sendableOf } from '@client/files/composer/offered-files';
import { HalvioFilesFacade } from '@client/files/halvio-files.facade';
import { FileDownloadComponent } from '@client/files/message/file-download.component';
import { FILES_PER_MESSAGE } from '@client/files/records/attachment-utils';
import { ANNOUNCEMENT } from '@client/files/uploads/file-uploads';
import { RunningUploads } from '@client/files/uploads/running-uploads';
import { Attach } from '@client/ui-kit/icons';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { FileUploadStatus } from '@common/protocol/chat-enums';
import { MessageAttachment } from '@common/protocol/chat-records';

import { AnnouncementEdit } from './announcement-edit';

const loadFile = () => Promise.resolve(FileDownloadComponent);

/** The files of the announcement that is being written. Create it in a field: it uses `inject`. */
export class AnnouncementFiles implements OwnEnclosures {
  private readonly files = inject(HalvioFilesFacade);
  private readonly toasts = inject(NotificationService);
  private readonly running = inject(RunningUploads);

  constructor(private readonly edit: Signal<AnnouncementEdit>) {}

  private readonly room = computed(() => FILES_PER_MESSAGE - this.edit().written().files.length);
  readonly isUploading = computed(() => this.running.of(ANNOUNCEMENT).length > 0);
  readonly whyDisabled = computed(() =>
    this.room() > 0 ? undefined : `You can't upload more than ${FILES_PER_MESSAGE} files`,
  );
  readonly shown = computed(() =>
    this.edit()
      .written()
      .files.map((attachment) => ({
        id: attachment.chatFileId,
        kind: ANNOUNCEMENT,
        name: attachment.fileName,
        isReady: true,
        load: loadFile,
        inputs: { attachment, isAnnouncementFile: true, forcePreview: true },
      })),
  );
  readonly tools = computed(() => [
    {
      order: 10,
      name: 'Upload from computer',
      icon: Attach,
      shortcut: undefined,
      isActive: undefined,
      badge: undefined,
      badgeColor: undefined,
      run: () => pickFiles((offered) => void this.add(offered)),
    },
  ]);

  readonly remove = (fileId: string): void => this.edit().removeFile(fileId);

  async add(offered: OfferedFiles): Promise<void> {
    const edit = this.edit();
    const { files, refusal } = sendableOf(offered);
    if (files.length > this.room()) {
      this.toasts.showError(TOO_MANY_FILES);
      return;
    }
    if (refusal) {
      this.toasts.showError(refusal);
    }
    if (files.length > 0) {
      const failed = new Set<File>();
      const ids = new Map<File, string>();
      const onError = (file?: File) => {
        if (file) {
          failed.add(file);
          edit.removeFile(ids.get(file) ?? '');
        }
      };
      // A toast has told why files were refused.
      const started = await this.files.uploadAnnouncementFiles(files, onError).catch(() => []);
      started.forEach(({ file, fileId }) => ids.set(file, fileId));
      edit.addFiles(started.filter(({ file }) => !failed.has(file)).map(attachmentOf));
    }
  }
}

const attachmentOf = ({ file, fileId }: { file: File; fileId: string }): MessageAttachment => ({
  chatFileId: fileId,
  fileName: file.name,
  mimeType: file.type,
  fileSize: file.size,
  uploadStatus: FileUploadStatus.InProgress,
  previewStatus: 'None',
  hasThumbnail: false,
});

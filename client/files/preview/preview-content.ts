import { Service, inject } from '@angular/core';

import { FileUploadStatus } from '@common/protocol/chat-enums';

import { HalvioFilesFacade } from '../halvio-files.facade';
import { AttachmentUtils } from '../records/attachment-utils';

/** Loads what the previewer shows of a file: a document as a PDF, anything else as it is. */
@Service()
export class PreviewContent {
  private readonly files = inject(HalvioFilesFacade);

  /**
   * The file has to be registered. The facade and the previewer report a failure. Returns false while the file is still
   * being uploaded: call it again then.
   */
  load(fileId: string): boolean {
    const { fileName, uploadStatus } = this.files.fileMap().get(fileId) ?? {};
    if (uploadStatus === FileUploadStatus.InProgress) {
      return false;
    }
    const isMedia =
      AttachmentUtils.hasImageExtension(fileName) ||
      AttachmentUtils.hasVideoExtension(fileName) ||
      AttachmentUtils.hasAudioExtension(fileName);
    // Content that is there already is shown without a request, but the service counts each view.
    void this.files.recordViewIfCached(fileId, isMedia ? 'FullSize' : 'Preview');
    if (isMedia) {
      this.files.getFullSize(fileId).catch(() => undefined);
    } else {
      void this.files.createFilePreview(fileId);
    }
    return true;
  }
}

import { Service, inject } from '@angular/core';

import { HalvioFilesFacade } from '../halvio-files.facade';
import { AttachmentUtils } from '../records/attachment-utils';

/** Loads what the previewer shows of a file: a document as a PDF, anything else as it is. */
@Service()
export class PreviewContent {
  private readonly files = inject(HalvioFilesFacade);

  /** The file has to be registered. The facade and the previewer report a failure. */
  load(fileId: string): void {
    const { fileName } = this.files.fileMap().get(fileId) ?? {};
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
  }
}

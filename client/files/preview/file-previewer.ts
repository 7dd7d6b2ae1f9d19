import { Service, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';

import { FilePreviewData } from './file-preview-data';
import { PreviewContent } from './preview-content';

/** Opens the full-size previewer and loads its code at the first use. */
@Service()
export class FilePreviewer {
  private readonly dialogs = inject(DialogService);
  private readonly content = inject(PreviewContent);

  /** The first file has to be registered. Resolves when the previewer is closed. */
  async open(data: FilePreviewData): Promise<void> {
    // The file loads while the code does.
    const isLoading = this.content.load(data.startingFileId);
    const { FullSizePreviewComponent } = await importAgain(() => import('./full-size-preview.component'));
    if (!isLoading) {
      // The upload may have ended meanwhile. From now on the previewer follows it.
      this.content.load(data.startingFileId);
    }
    await this.dialogs.openPreview(FullSizePreviewComponent, data);
  }
}

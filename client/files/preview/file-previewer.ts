import { Service, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';

import { FilePreviewData } from './file-preview-data';
import { PreviewContent } from './preview-content';

/** Opens the full-size previewer and loads its code at the first use. */
@Service()
export class FilePreviewer {
  private readonly dialogs = inject(LoadedDialogs);
  private readonly content = inject(PreviewContent);

  /** The first file has to be registered. */
  open(data: FilePreviewData): void {
    // The file loads while the code does.
    const isLoading = this.content.load(data.startingFileId);
    this.dialogs.open(
      () =>
        importAgain(() => import('./full-size-preview.component')).then((m) => m.FullSizePreviewComponent),
      (previewer, dialogs) => {
        if (!isLoading) {
          // The upload may have ended meanwhile. From now on the previewer follows it.
          this.content.load(data.startingFileId);
        }
        return dialogs.openPreview(previewer, data);
      },
    );
  }
}

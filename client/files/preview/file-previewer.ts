import { Service, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';

import { FilePreviewData } from './file-preview-data';

/** Shows files in the place of the window. The viewers' code comes with the first one. */
@Service()
export class FilePreviewer {
  private readonly dialogs = inject(DialogService);

  /** Ends when it is closed. */
  async open(data: FilePreviewData): Promise<void> {
    const { FullSizePreviewComponent } = await importAgain(() => import('./full-size-preview.component'));
    await this.dialogs.openPreview(FullSizePreviewComponent, data);
  }
}

import { Service, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { LibraryFileToShare } from '@client/files/library-store/linked-copy-actions';
import { DialogData } from '@client/ui-kit/dialog/dialog-data';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';

export interface LibraryShareDialogData extends DialogData {
  readonly file: LibraryFileToShare;
  /** The conversation that is chosen at first. */
  readonly chatId?: string;
}

/** Opens the dialog that shares a file of the library, from wherever the file is shown. */
@Service()
export class LibraryShare {
  private readonly dialogs = inject(LoadedDialogs);

  open(file: LibraryFileToShare, chatId?: string): void {
    const data: LibraryShareDialogData = { file, chatId };
    void this.dialogs.ask(
      () => importAgain(() => import('./share-dialog.component')).then((m) => m.ShareDialogComponent),
      { width: '480px', data },
    );
  }
}

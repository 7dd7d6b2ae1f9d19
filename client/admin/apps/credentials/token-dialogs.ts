import { Service, inject } from '@angular/core';

import { DialogService } from '@client/ui-kit/dialog/dialog.service';

import { TokenDialogComponent, TokenDialogData } from './token-dialog.component';

/** Shows new credentials. Nobody can get them again, so those that arrive meanwhile wait for their turn. */
@Service()
export class TokenDialogs {
  private readonly dialogs = inject(DialogService);
  private last: Promise<unknown> = Promise.resolve();

  show(data: TokenDialogData, onClosed?: () => void): void {
    const open = () => this.dialogs.open(TokenDialogComponent, { width: '500px', data }, undefined, onClosed);
    this.last = this.last.then(open, open);
  }
}

import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { Copies } from '@client/core/feedback/copies';
import { CopyBoxComponent } from '@client/ui-kit/copy-box/copy-box.component';
import { DialogHold } from '@client/ui-kit/dialog/dialog-hold';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';

/** The credentials of an app. They are kept nowhere but in the open dialog. */
export interface TokenDialogData {
  readonly token: string;
  /** Only bots have one. */
  readonly signingSecret?: string;
  /** Whether they take the place of earlier credentials. */
  readonly isRegeneration?: boolean;
}

/** Shows the new credentials of an app, for the only time. */
@Component({
  selector: 'halvio-token-dialog',
  imports: [CopyBoxComponent, DialogComponent],
  templateUrl: './token-dialog.component.html',
  styleUrl: './token-dialog.component.scss',
})
export class TokenDialogComponent {
  protected readonly data = inject<TokenDialogData>(MAT_DIALOG_DATA);
  protected readonly copies = new Copies();
  protected readonly title = titleOf(this.data);

  constructor() {
    // Keeps the dialog open: after one click beside it, nobody could see the credentials again.
    new DialogHold().hold();
  }
}

function titleOf({ signingSecret, isRegeneration }: TokenDialogData): string {
  if (signingSecret) {
    return isRegeneration ? 'Credentials Regenerated' : 'Bot Created';
  }
  return isRegeneration ? 'Token Regenerated' : 'Integration Enabled';
}

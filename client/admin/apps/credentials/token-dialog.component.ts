import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { Copies } from '@client/core/feedback/copies';
import { CopyBoxComponent } from '@client/ui-kit/copy-box/copy-box.component';
import { DialogHold } from '@client/ui-kit/dialog/dialog-hold';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';

/** The credentials of an app. Nothing but the open dialog has them. */
export interface TokenDialogData {
  readonly token: string;
  /** Only of bots. */
  readonly signingSecret?: string;
  /** Whether they take the place of earlier ones. */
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
    // One click beside it, and nobody ever sees the credentials again.
    new DialogHold().hold();
  }
}

function titleOf({ signingSecret, isRegeneration }: TokenDialogData): string {
  if (signingSecret) {
    return isRegeneration ? 'Credentials Regenerated' : 'Bot Created';
  }
  return isRegeneration ? 'Token Regenerated' : 'Integration Enabled';
}

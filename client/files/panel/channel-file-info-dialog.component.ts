/*
 * Renders prepared label and value pairs as a definition list in a dialog. Title and rows come in
 * through `MAT_DIALOG_DATA`, and the rows have the shape that `infoRows` builds.
 */
import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';

import { InfoRow } from './channel-file-row';

/** Shows type, size, sender and access of one file. */
@Component({
  selector: 'halvio-channel-file-info-dialog',
  imports: [DialogComponent],
  template: `
    <vyn-dialog primaryButtonName="Close" [mainTitle]="data.fileName" [showCloseButton]="true">
      <dl>
        @for (row of data.rows; track row.label) {
          <dt>{{ row.label }}</dt>
          <dd>{{ row.value }}</dd>
        }
      </dl>
    </vyn-dialog>
  `,
  styles: `
    dl {
      display: grid;
      grid-template-columns: auto minmax(0, 1fr);
      gap: 10px 24px;
      margin: 0;
    }

    dt {
      color: var(--color-text-secondary);
    }

    dd {
      margin: 0;
      overflow-wrap: anywhere;
    }
  `,
})
export class ChannelFileInfoDialogComponent {
  /**
   * The type argument isn't checked at run time, so whoever opens the dialog must pass both
   * fields. Labels must differ within `rows`, because the template tracks the rows by label.
   */
  protected readonly data = inject<{ readonly fileName: string; readonly rows: readonly InfoRow[] }>(
    MAT_DIALOG_DATA,
  );
}

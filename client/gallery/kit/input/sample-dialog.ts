import { Component } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';

/** A dialog as a screen would write it, with more content than fits. */
@Component({
  selector: 'gallery-sample-dialog',
  imports: [ButtonComponent, DialogComponent],
  template: `
    <vyn-dialog
      #frame
      subTitle="Everyone in the space can see this."
      primaryButtonName="Save"
      [primaryButtonLoading]="true"
    >
      <button class="vyn-button vyn-secondary" (click)="frame.complete('done')">Done</button>
      @for (line of lines; track line) {
        <p>{{ line }}. Everything that has to be true before the release.</p>
      }
    </vyn-dialog>
  `,
})
export class SampleDialog {
  protected readonly lines = Array.from({ length: 30 }, (_, index) => index + 1);
}

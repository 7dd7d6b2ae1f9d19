import { Component, inject, viewChild } from '@angular/core';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { SpaceDetailsComponent } from '@client/chat/space-details/space-details.component';
import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { Whereabouts } from '@client/ui-kit/dialog/whereabouts';

/** Creates a space, which the left bar then shows. */
@Component({
  selector: 'halvio-create-space-dialog',
  imports: [DialogComponent, SpaceDetailsComponent],
  template: `
    <vyn-dialog
      mainTitle="Create Space"
      primaryButtonName="Create Space"
      [action]="action"
      (primaryButtonClicked)="create()"
    >
      <form (submit)="$event.preventDefault(); create()">
        <halvio-space-details />
        <button type="submit" hidden></button>
      </form>
    </vyn-dialog>
  `,
})
export class CreateSpaceDialogComponent {
  protected readonly action = new ClosingAction();

  private readonly data = inject(HalvioDataState);
  private readonly whereabouts = inject(Whereabouts);
  private readonly details = viewChild.required(SpaceDetailsComponent);

  protected create(): void {
    const isStillThere = this.whereabouts.remember();
    void this.action.run(async () => {
      const spaceId = await this.details().saveSpace();
      if (spaceId && isStillThere()) {
        this.data.setCurrentSpace(spaceId);
      }
      return spaceId;
    });
  }
}

import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';

import { PLACE_NAME_ERRORS, placeNameError } from '../../channel-details/place-name';
import { HalvioFacade } from '../../store/halvio-facade';

export interface RenameThreadData {
  readonly name: string;
  readonly threadId: string;
}

/** Gives a thread another name; it stays open until the service has taken it. */
@Component({
  selector: 'halvio-rename-thread',
  imports: [DialogComponent, FocusOnShowDirective, InputFieldDirective],
  template: `
    <vyn-dialog
      mainTitle="Rename Thread"
      [action]="action"
      [primaryButtonDisabled]="error() !== ''"
      (primaryButtonClicked)="save()"
    >
      <form (submit)="$event.preventDefault(); save()">
        <input
          type="text"
          vynFocusOnShow
          label="Thread name"
          placeholder="Thread Name"
          autocomplete="off"
          [value]="name()"
          (input)="name.set($any($event.target).value)"
        />
        <p class="input-error" role="alert">{{ name() === data.name ? '' : error() }}</p>
      </form>
    </vyn-dialog>
  `,
})
export class RenameThreadComponent {
  private readonly store = inject(HalvioFacade);
  protected readonly action = new ClosingAction();
  protected readonly data = inject<RenameThreadData>(MAT_DIALOG_DATA);
  protected readonly name = signal(this.data.name);
  protected readonly error = computed(() => {
    const error = placeNameError(this.name());
    return error ? PLACE_NAME_ERRORS[error] : '';
  });

  protected save(): void {
    if (!this.error()) {
      void this.action.run(async () => {
        await this.store.updateChannelDetails({ id: this.data.threadId, name: this.name() });
        return true;
      });
    }
  }
}

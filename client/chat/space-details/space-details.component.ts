import { Component, inject, signal } from '@angular/core';
import { FormField, form } from '@angular/forms/signals';

import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';

import { PLACE_NAME_ERRORS, placeNameRules } from '../channel-details/place-name';
import { HalvioFacade } from '../store/halvio-facade';
import { SpaceIcon, SpaceIconSelectorComponent } from './space-icon-selector.component';

/** The form of a new space. The dialog around it has the buttons. */
@Component({
  selector: 'halvio-space-details',
  imports: [FocusOnShowDirective, FormField, InputFieldDirective, SpaceIconSelectorComponent],
  template: `
    <div>
      <input
        type="text"
        vynFocusOnShow
        label="Space Name"
        placeholder="Space Name"
        autocomplete="off"
        [customErrorMessages]="nameErrors"
        [formField]="space.name"
      />
    </div>
    <div role="group" aria-labelledby="halvio-space-icon">
      <p class="input-label no-description" id="halvio-space-icon">Space Icon</p>
      <halvio-space-icon-selector [(icon)]="icon" [(picture)]="picture" />
    </div>
    <div>
      <input
        type="text"
        label="Purpose (optional)"
        placeholder="Space purpose"
        autocomplete="off"
        [formField]="space.purpose"
      />
    </div>
  `,
  styles: `
    :host {
      display: grid;
      gap: 20px;
    }
  `,
})
export class SpaceDetailsComponent {
  private readonly store = inject(HalvioFacade);

  private readonly values = signal({ name: '', purpose: '' });
  protected readonly space = form(this.values, (path) => placeNameRules(path.name));
  protected readonly nameErrors = PLACE_NAME_ERRORS;
  protected readonly icon = signal<SpaceIcon>({ iconColor: 0, iconEmoji: 'home' });
  protected readonly picture = signal('');

  /**
   * Gives the new space's id, or nothing if the name isn't valid (the field says why) or if it failed (a
   * toast does).
   */
  async saveSpace(): Promise<string | undefined> {
    if (!this.space().valid()) {
      this.space.name().markAsTouched();
      this.space.name().markAsDirty();
      return undefined;
    }
    const iconImageData = this.picture();
    return this.store.createSpace({
      ...this.values(),
      ...(iconImageData ? { iconImageData } : this.icon()),
      isMandatory: false,
      autoMembership: false,
    });
  }
}

/*
 * Pairs two choice grids whose selections are two-way models, so a parent can bind them or listen
 * to their changes. The pictogram choices are derived from the chosen colour, and both grids are
 * disabled together.
 */
import { Component, computed, input, model } from '@angular/core';

import { COLOR_CHOICES, iconChoices } from '@client/chat/channel-details/color-choices';
import { ChoiceGridComponent } from '@client/ui-kit/choice-grid/choice-grid.component';

/** Chooses the colour and the pictogram of a user group. */
@Component({
  selector: 'halvio-user-group-icon-selector',
  imports: [ChoiceGridComponent],
  template: `
    <vyn-choice-grid label="Color" [choices]="colors" [disabled]="disabled()" [(selected)]="iconColor" />
    <hr />
    <vyn-choice-grid label="Icon" [choices]="icons()" [disabled]="disabled()" [(selected)]="iconEmoji" />
  `,
  styles: `
    :host {
      display: block;
      padding: 12px;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-125);
    }

    hr {
      margin: 12px 0;
    }
  `,
})
export class GroupIconSelectorComponent {
  readonly iconColor = model.required<number>();
  readonly iconEmoji = model.required<string>();
  readonly disabled = input(false);

  protected readonly colors = COLOR_CHOICES;
  /**
   * Computed again whenever the colour changes, so the pictograms offered follow it. The chosen
   * `iconEmoji` stays as it is.
   */
  protected readonly icons = computed(() => iconChoices(this.iconColor()));
}

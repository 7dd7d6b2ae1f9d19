import { Component, inject, input, linkedSignal } from '@angular/core';
import { FormsModule } from '@angular/forms';

import { SelectComponent } from '@client/ui-kit/select/select.component';
import { Integration } from '@common/protocol/org-records';

import { AppsFacade } from '../state/apps.facade';

const RATINGS = [
  { label: 'G', value: 'g' },
  { label: 'PG', value: 'pg' },
  { label: 'PG-13', value: 'pg-13' },
  { label: 'R', value: 'r' },
] as const;

/** Sets the highest rating of GIFs that people can search for and see. */
@Component({
  selector: 'halvio-giphy-settings',
  imports: [FormsModule, SelectComponent],
  template: `
    <vyn-select
      label="Rating"
      description="Controls the maximum rating for GIFs"
      labelProperty="label"
      valueProperty="value"
      [options]="ratings"
      [ngModel]="rating()"
      (ngModelChange)="choose($event)"
    />
  `,
  styles: `
    :host {
      display: block;
      max-width: 360px;
    }
  `,
})
export class GiphySettingsComponent {
  readonly integration = input.required<Integration>();

  private readonly apps = inject(AppsFacade);
  protected readonly ratings = RATINGS;
  protected readonly rating = linkedSignal({
    source: () => this.integration(),
    computation: ({ configuration }) => String(configuration?.['contentRating'] ?? 'g'),
  });

  protected choose(contentRating: string | null): void {
    if (contentRating) {
      this.rating.set(contentRating);
      const { id, configuration } = this.integration();
      this.apps
        .updateIntegration(id, { configuration: { ...configuration, contentRating } })
        // A toast has told why.
        .catch(() => undefined);
    }
  }
}

import { Component, input } from '@angular/core';

import { PresetColorNames } from '@client/ui-kit/theme/preset-color-names';
import { ThemeDefinition } from '@client/ui-kit/theme/theme-rules';

/** A small stretch of the client in one theme, drawn with plain elements. */
@Component({
  selector: 'gallery-theme-sample',
  templateUrl: './theme-sample.component.html',
  styleUrl: './theme-sample.component.scss',
  host: { '[class]': 'theme().id' },
})
export class ThemeSample {
  readonly theme = input.required<ThemeDefinition>();

  protected readonly presets = PresetColorNames;
  protected readonly schemes = [1, 2, 3, 4, 5, 6, 7, 8];
  protected readonly tints = ['blue', 'green', 'red', 'yellow', 'orange', 'pink', 'purple', 'teal'];
  protected readonly buttons = ['primary', 'secondary', 'muted', 'danger', 'positive'];
}

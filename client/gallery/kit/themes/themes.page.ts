import { Component, computed, inject } from '@angular/core';

import { ThemeIntrospectionService } from '@client/ui-kit/theme/theme-introspection.service';
import { ThemeService } from '@client/ui-kit/theme/theme.service';

import { ThemeSample } from './theme-sample.component';

/** Every theme beside the others, to compare them and to choose the one of all gallery pages. */
@Component({
  selector: 'gallery-themes',
  imports: [ThemeSample],
  template: `
    <p>
      {{ palette().length }} palette colours
      <button type="button" (click)="themeService.setMode('system')">Follow the system</button>
    </p>
    @for (theme of themes(); track theme.id) {
      <figure>
        <figcaption>
          <button type="button" (click)="themeService.setTheme(theme.id)">{{ theme.id }}</button>
          {{ theme.variableCount }} variables
        </figcaption>
        <gallery-theme-sample [theme]="theme" />
      </figure>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(760px, 100%), 1fr));
      gap: 20px 16px;
      padding: 0 20px 20px;
    }

    p {
      grid-column: 1 / -1;
    }

    p,
    figcaption {
      padding-bottom: 6px;
      color: var(--color-text-secondary);
    }

    button {
      margin-right: 8px;
      color: var(--color-text-link);
    }
  `,
})
export class ThemesPage {
  private readonly introspection = inject(ThemeIntrospectionService);
  protected readonly themeService = inject(ThemeService);

  protected readonly palette = this.introspection.palette;
  protected readonly themes = computed(() =>
    this.introspection.themes().map((theme) => ({
      ...theme,
      variableCount: this.introspection.getThemeVariables(theme.id).length,
    })),
  );
}

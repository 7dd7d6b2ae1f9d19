import { Component, inject, provideZonelessChangeDetection } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { RouterLink, RouterOutlet, provideRouter } from '@angular/router';

import { clientProviders } from '@client/app/client-providers';
import { drawNewPages } from '@client/core/window/draw-new-pages';
import { ThemeService } from '@client/ui-kit/theme/theme.service';

import { galleryPages } from './pages';
import { signedInPages, signedInRoutes } from './signed-in-pages';

/** The client's parts on pages of their own, for looking at and for tests; `?theme=jay-dark` picks a theme. */
@Component({
  selector: 'app-root',
  imports: [RouterLink, RouterOutlet],
  template: `
    <nav aria-label="Pages">
      @for (page of pages; track page.path) {
        <a [routerLink]="page.path">{{ page.title }}</a>
      }
    </nav>
    <router-outlet />
  `,
  styles: `
    nav {
      display: flex;
      flex-wrap: wrap;
      gap: 4px 16px;
      padding: 12px 20px;
    }
  `,
})
class Gallery {
  protected readonly pages = [
    ...galleryPages,
    ...signedInPages.map(({ path, title }) => ({ path: `shell/${path}`, title })),
  ];

  constructor() {
    document.getElementById('start')?.remove();
    drawNewPages();
    const themes = inject(ThemeService);
    const theme = new URLSearchParams(location.search).get('theme');
    if (theme) {
      themes.setTheme(theme);
    }
  }
}

bootstrapApplication(Gallery, {
  providers: [
    provideZonelessChangeDetection(),
    ...clientProviders,
    provideRouter([...galleryPages, ...signedInRoutes]),
  ],
}).catch((error: unknown) => console.error(error));

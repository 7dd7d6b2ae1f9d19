import { Component, provideZonelessChangeDetection } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { RouterLink, RouterOutlet, provideRouter } from '@angular/router';

import { WindowToken } from '@client/core/environment/window-token';

import { galleryPages } from './pages';

/** The client's parts on pages of their own, for looking at and for tests. */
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
  protected readonly pages = galleryPages;
}

bootstrapApplication(Gallery, {
  providers: [
    provideZonelessChangeDetection(),
    provideRouter([...galleryPages]),
    { provide: WindowToken, useFactory: () => window },
  ],
}).catch((error: unknown) => console.error(error));

import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { Component, inject, provideZonelessChangeDetection } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { RouterLink, RouterOutlet, provideRouter } from '@angular/router';

import { environmentRecord } from '@client/app/environment-record';
import { environment } from '@client/core/environment/environment';
import { WindowToken } from '@client/core/environment/window-token';
import { apiInterceptor } from '@client/core/http/api.interceptor';
import { etagInterceptor } from '@client/core/http/etag.interceptor';
import { retryInterceptor } from '@client/core/http/retry.interceptor';
import { provideFeedback } from '@client/ui-kit/feedback/provide-feedback';
import { ThemeService } from '@client/ui-kit/theme/theme.service';

import { galleryPages } from './pages';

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
  protected readonly pages = galleryPages;

  constructor() {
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
    provideRouter([...galleryPages]),
    provideHttpClient(withInterceptors([retryInterceptor, apiInterceptor, etagInterceptor])),
    provideFeedback(),
    { provide: environment, useValue: environmentRecord },
    { provide: WindowToken, useFactory: () => window },
  ],
}).catch((error: unknown) => console.error(error));

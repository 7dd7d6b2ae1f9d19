import { Component, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';

import { LocationConfigService } from '@client/core/location/location-config.service';
import { BrowserWindowService } from '@client/core/window/browser-window.service';
import { ThemeService } from '@client/ui-kit/theme/theme.service';

/** Root of every page of the client. */
@Component({
  selector: 'app-root',
  imports: [RouterOutlet],
  template: '<router-outlet />',
})
export class AppComponent {
  constructor() {
    inject(LocationConfigService);
    void inject(BrowserWindowService).pingApi();
    const theme = inject(ThemeService);
    if (location.href.includes('/calls/')) {
      theme.forceFamily('magpie');
    }
  }
}

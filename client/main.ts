import { bootstrapApplication } from '@angular/platform-browser';

import { AppComponent } from './app/app.component';
import { appConfig } from './app/app.config';
import { MEMBER_STORAGE_KEY } from './core/session/session-store';
import { BrowserStorageService } from './core/storage/browser-storage.service';

// Who is signed in goes on to the chat: its code comes while the client starts.
if (BrowserStorageService.getLocalStorageItem(MEMBER_STORAGE_KEY)) {
  // The router asks again, and tells.
  import('./app/signed-in-routes').catch(() => undefined);
}

bootstrapApplication(AppComponent, appConfig).catch((error: unknown) => console.error(error));

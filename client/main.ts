import { bootstrapApplication } from '@angular/platform-browser';

import { AppComponent } from './app/app.component';
import { appConfig } from './app/app.config';
import { MEMBER_STORAGE_KEY } from './core/session/session-store';
import { BrowserStorageService } from './core/storage/browser-storage.service';

// Somebody who is signed in goes on to the chat, so its code loads while the client starts.
if (BrowserStorageService.getLocalStorageItem(MEMBER_STORAGE_KEY)) {
  // The router loads it again and reports the failure.
  import('./app/signed-in-routes').catch(() => undefined);
}

bootstrapApplication(AppComponent, appConfig).catch((error: unknown) => console.error(error));

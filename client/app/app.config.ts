import { ApplicationConfig } from '@angular/core';
import { provideRouter, withHashLocation, withRouterConfig } from '@angular/router';

import { appRoutes } from './app.routes';
import { clientProviders } from './client-providers';

/** The packaged desktop page is a file: its routes have to live behind the "#". */
const isDesktopShell = /\bElectron\//.test(navigator.userAgent);

export const appConfig: ApplicationConfig = {
  providers: [
    ...clientProviders,
    provideRouter(
      appRoutes,
      withRouterConfig({ paramsInheritanceStrategy: 'emptyOnly' }),
      ...(isDesktopShell ? [withHashLocation()] : []),
    ),
  ],
};

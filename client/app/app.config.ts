import { ApplicationConfig, inject, provideEnvironmentInitializer } from '@angular/core';
import { provideRouter, withHashLocation, withRouterConfig } from '@angular/router';

import { FirstScreen } from '@client/core/first-screen/first-screen';

import { appRoutes } from './app.routes';
import { clientProviders } from './client-providers';

/** The packaged desktop page is a file, so its routes have to stand after the "#". */
const isDesktopShell = /\bElectron\//.test(navigator.userAgent);

export const appConfig: ApplicationConfig = {
  providers: [
    // Comes first, because other parts ask it at once whether they have to wait.
    provideEnvironmentInitializer(() => inject(FirstScreen).begin()),
    ...clientProviders,
    provideRouter(
      appRoutes,
      withRouterConfig({ paramsInheritanceStrategy: 'emptyOnly' }),
      ...(isDesktopShell ? [withHashLocation()] : []),
    ),
  ],
};

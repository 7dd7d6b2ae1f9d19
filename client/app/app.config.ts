import { ApplicationConfig, inject, provideEnvironmentInitializer } from '@angular/core';
import { provideRouter, withHashLocation, withRouterConfig } from '@angular/router';

import { FirstScreen } from '@client/core/first-screen/first-screen';

import { appRoutes } from './app.routes';
import { clientProviders } from './client-providers';

/** The packaged desktop page is a file: its routes have to live behind the "#". */
const isDesktopShell = /\bElectron\//.test(navigator.userAgent);

export const appConfig: ApplicationConfig = {
  providers: [
    // Before anything asks what may wait.
    provideEnvironmentInitializer(() => inject(FirstScreen).begin()),
    ...clientProviders,
    provideRouter(
      appRoutes,
      withRouterConfig({ paramsInheritanceStrategy: 'emptyOnly' }),
      ...(isDesktopShell ? [withHashLocation()] : []),
    ),
  ],
};

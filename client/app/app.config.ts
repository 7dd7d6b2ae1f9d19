import {
  ApplicationConfig,
  Injector,
  inject,
  provideAppInitializer,
  provideEnvironmentInitializer,
} from '@angular/core';
import { provideRouter, withHashLocation, withRouterConfig } from '@angular/router';

import { isEmbeddedPage } from '@client/core/environment/embedded-page';
import { FirstScreen } from '@client/core/first-screen/first-screen';
import { importAgain } from '@client/core/utils/async/import-again';

import { appRoutes, embeddedPageRoutes } from './app.routes';
import { clientProviders } from './client-providers';

/** The packaged desktop page is a file, so its routes have to stand after the "#". */
const isDesktopShell = /\bElectron\//.test(navigator.userAgent);

/** Announces the page to the site around it. The router waits until that is done. */
async function startEmbeddedMode(): Promise<void> {
  const injector = inject(Injector);
  const { EmbedAuthService } = await importAgain(() => import('@client/embed/embed-auth.service'));
  injector.get(EmbedAuthService).init();
}

export const appConfig: ApplicationConfig = {
  providers: [
    // Comes first, because other parts ask it at once whether they have to wait.
    provideEnvironmentInitializer(() => inject(FirstScreen).begin()),
    ...clientProviders,
    provideAppInitializer(() => (isEmbeddedPage ? startEmbeddedMode() : undefined)),
    provideRouter(
      isEmbeddedPage ? embeddedPageRoutes : appRoutes,
      withRouterConfig({ paramsInheritanceStrategy: 'emptyOnly' }),
      ...(isDesktopShell ? [withHashLocation()] : []),
    ),
  ],
};

import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { ApplicationConfig } from '@angular/core';
import { MAT_TOOLTIP_DEFAULT_OPTIONS, MatTooltipDefaultOptions } from '@angular/material/tooltip';
import { provideRouter, withHashLocation, withRouterConfig } from '@angular/router';

import { environment } from '@client/core/environment/environment';
import { WindowToken } from '@client/core/environment/window-token';
import { apiInterceptor } from '@client/core/http/api.interceptor';
import { etagInterceptor } from '@client/core/http/etag.interceptor';
import { retryInterceptor } from '@client/core/http/retry.interceptor';
import { provideFeedback } from '@client/ui-kit/feedback/provide-feedback';

import { appRoutes } from './app.routes';
import { environmentRecord } from './environment-record';

const tooltipDefaults: MatTooltipDefaultOptions = {
  showDelay: 500,
  hideDelay: 0,
  touchendHideDelay: 1500,
  position: 'above',
};

/** The packaged desktop page is a file: its routes have to live behind the "#". */
const isDesktopShell = /\bElectron\//.test(navigator.userAgent);

export const appConfig: ApplicationConfig = {
  providers: [
    { provide: environment, useValue: environmentRecord },
    provideRouter(
      appRoutes,
      withRouterConfig({ paramsInheritanceStrategy: 'emptyOnly' }),
      ...(isDesktopShell ? [withHashLocation()] : []),
    ),
    provideHttpClient(withInterceptors([retryInterceptor, apiInterceptor, etagInterceptor])),
    { provide: WindowToken, useFactory: () => window },
    { provide: MAT_TOOLTIP_DEFAULT_OPTIONS, useValue: tooltipDefaults },
    provideFeedback(),
  ],
};

import { AriaDescriber, LIVE_ANNOUNCER_DEFAULT_OPTIONS } from '@angular/cdk/a11y';
import { MENU_SCROLL_STRATEGY } from '@angular/cdk/menu';
import { OverlayKeyboardDispatcher } from '@angular/cdk/overlay';
import { provideHttpClient, withInterceptors, withXhr } from '@angular/common/http';
import { EnvironmentProviders, Provider } from '@angular/core';
import { MAT_TOOLTIP_DEFAULT_OPTIONS, MatTooltipDefaultOptions } from '@angular/material/tooltip';
import { EventManager, REMOVE_STYLES_ON_COMPONENT_DESTROY } from '@angular/platform-browser';

import { environment } from '@client/core/environment/environment';
import { WindowToken } from '@client/core/environment/window-token';
import { apiInterceptor } from '@client/core/http/api.interceptor';
import { askedAheadInterceptor } from '@client/core/http/asked-ahead';
import { etagInterceptor } from '@client/core/http/etag.interceptor';
import { retryInterceptor } from '@client/core/http/retry.interceptor';
import { PromptEventManager } from '@client/core/window/prompt-event-manager';
import { TooltipDescriber } from '@client/ui-kit/button/tooltip-describer';
import { TooltipEscape } from '@client/ui-kit/button/tooltip-escape';
import { provideFeedback } from '@client/ui-kit/feedback/provide-feedback';
import { menuScrollStrategy } from '@client/ui-kit/menu/menu-scroll-strategy';
import { provideInputMode } from '@client/ui-kit/menu/provide-input-mode';

import { environmentRecord } from './environment-record';

const tooltipDefaults: MatTooltipDefaultOptions = {
  showDelay: 500,
  hideDelay: 0,
  touchendHideDelay: 1500,
  // Tooltips never take clicks, which are meant for what lies below them.
  disableTooltipInteractivity: true,
  position: 'above',
};

/** The providers of every page of the client, and of the gallery. */
export const clientProviders: readonly (Provider | EnvironmentProviders)[] = [
  { provide: environment, useValue: environmentRecord },
  // Uses XHR instead of `fetch`, which reports no upload progress and would hold whole downloads in memory.
  provideHttpClient(
    withXhr(),
    withInterceptors([retryInterceptor, apiInterceptor, etagInterceptor, askedAheadInterceptor]),
  ),
  // Keeps the styles of components that have gone. Menus and dialogs open again and again, and the browser would read
  // all styles of the page anew each time.
  { provide: REMOVE_STYLES_ON_COMPONENT_DESTROY, useValue: false },
  { provide: EventManager, useClass: PromptEventManager },
  { provide: WindowToken, useFactory: () => window },
  { provide: MAT_TOOLTIP_DEFAULT_OPTIONS, useValue: tooltipDefaults },
  // Whoever reads through the page later doesn't find again what was read out.
  { provide: LIVE_ANNOUNCER_DEFAULT_OPTIONS, useValue: { duration: 3000 } },
  { provide: AriaDescriber, useClass: TooltipDescriber },
  { provide: OverlayKeyboardDispatcher, useClass: TooltipEscape },
  provideFeedback(),
  provideInputMode(),
  { provide: MENU_SCROLL_STRATEGY, useFactory: menuScrollStrategy },
];

import { Location } from '@angular/common';
import { Injector, inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';

import { FirstScreen } from '../first-screen/first-screen';
import { pageRoute } from '../router-state/page-route';
import { waitUntil } from '../utils/async/wait-until';
import { BrowserWindowService } from '../window/browser-window.service';
import { FeatureFlag } from './feature-flag';
import { LaunchDarklyFacade } from './launch-darkly.facade';

/** How long the flag service may take to answer. */
const MAX_WAIT_MS = 5000;
/** How long it may take until that service is asked: on a slow line, its kit comes long after the page. */
const MAX_START_MS = 30_000;

/** Keeps the route of a feature closed while it is off. The route's data names its flag, or several, in `featureFlag`. */
export const featureFlagGuard: CanActivateFn = async ({ data }) => {
  const flags = inject(LaunchDarklyFacade);
  const browserWindow = inject(BrowserWindowService);
  const router = inject(Router);
  const location = inject(Location);
  const injector = inject(Injector);
  const wanted = [data['featureFlag'] as FeatureFlag | readonly FeatureFlag[] | undefined].flat();
  const isOn = () => wanted.every((flag) => flag && flags.hasFlag(flag)());
  if (!isOn()) {
    // The page stays blank until the flags are known, so loading them mustn't wait for the first screen.
    inject(FirstScreen).drawn();
  }
  const isKnown = () => browserWindow.isOnline() && (flags.hasLoadedFlags() || isOn());
  const isAsked = () => !browserWindow.isOnline() || flags.hasAskedForFlags() || isKnown();
  await waitUntil(isAsked, MAX_START_MS, injector);
  await waitUntil(isKnown, MAX_WAIT_MS, injector);
  if (isOn()) {
    return true;
  }
  return router.parseUrl(
    browserWindow.isOnline() ? '/' : `/offline?fromUrl=${encodeURIComponent(pageRoute(location))}`,
  );
};

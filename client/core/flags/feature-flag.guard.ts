import { Location } from '@angular/common';
import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';

import { FirstScreen } from '../first-screen/first-screen';
import { pageRoute } from '../router-state/page-route';
import { waitUntil } from '../utils/async/wait-until';
import { BrowserWindowService } from '../window/browser-window.service';
import { FeatureFlag } from './feature-flag';
import { LaunchDarklyFacade } from './launch-darkly.facade';

const MAX_WAIT_MS = 5000;

/** Keeps the route of a feature closed while it is off. The route's data names its flag, or several, in `featureFlag`. */
export const featureFlagGuard: CanActivateFn = async ({ data }) => {
  const flags = inject(LaunchDarklyFacade);
  const browserWindow = inject(BrowserWindowService);
  const router = inject(Router);
  const location = inject(Location);
  const wanted = [data['featureFlag'] as FeatureFlag | readonly FeatureFlag[] | undefined].flat();
  const isOn = () => wanted.every((flag) => flag && flags.hasFlag(flag)());
  if (!isOn()) {
    // The page stays blank until the flags are known, so loading them mustn't wait for the first screen.
    inject(FirstScreen).drawn();
  }
  await waitUntil(() => browserWindow.isOnline() && (flags.hasLoadedFlags() || isOn()), MAX_WAIT_MS);
  if (isOn()) {
    return true;
  }
  return router.parseUrl(
    browserWindow.isOnline() ? '/' : `/offline?fromUrl=${encodeURIComponent(pageRoute(location))}`,
  );
};

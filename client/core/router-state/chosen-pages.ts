import { NavigationEnd, NavigationSkipped, NavigationStart, Router } from '@angular/router';
import { Observable, filter } from 'rxjs';

/** The `info` of a navigation that only puts something away. */
export const PUTS_AWAY = 'puts away';

/** Emits each time a person has gone to a page. */
export const chosenPages = (router: Router): Observable<unknown> => choices(router, NavigationEnd);

/** Emits each time a person leaves for a page, which may still have to load. */
export const leavings = (router: Router): Observable<unknown> => choices(router, NavigationStart);

const choices = (router: Router, kind: typeof NavigationStart | typeof NavigationEnd) =>
  router.events.pipe(
    // Choosing the page that is already open is reported as a skipped navigation.
    filter((event) => event instanceof kind || event instanceof NavigationSkipped),
    // Nobody has chosen where a redirect leads, nor the page that is left when a panel on it closes.
    filter(() => {
      const { replaceUrl, info } = router.currentNavigation()?.extras ?? {};
      return !replaceUrl && info !== PUTS_AWAY;
    }),
  );

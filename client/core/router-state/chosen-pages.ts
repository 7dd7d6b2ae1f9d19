import { NavigationEnd, NavigationSkipped, NavigationStart, Router } from '@angular/router';
import { Observable, filter } from 'rxjs';

/** Emits each time a person has gone to a page. */
export const chosenPages = (router: Router): Observable<unknown> => choices(router, NavigationEnd);

/** Emits each time a person leaves for a page, which may still have to load. */
export const leavings = (router: Router): Observable<unknown> => choices(router, NavigationStart);

const choices = (router: Router, kind: typeof NavigationStart | typeof NavigationEnd) =>
  router.events.pipe(
    // Choosing the page that is already open is reported as a skipped navigation.
    filter((event) => event instanceof kind || event instanceof NavigationSkipped),
    // Redirects aren't a person's choice.
    filter(() => !router.currentNavigation()?.extras.replaceUrl),
  );

import { NavigationEnd, NavigationSkipped, Router } from '@angular/router';
import { Observable, filter } from 'rxjs';

/** Emits each time a person has gone to a page. Redirects aren't a person's choice. */
export const chosenPages = (router: Router): Observable<unknown> =>
  router.events.pipe(
    // Choosing the page that is already open is reported as a skipped navigation.
    filter((event) => event instanceof NavigationEnd || event instanceof NavigationSkipped),
    filter(() => !router.currentNavigation()?.extras.replaceUrl),
  );

import { Location } from '@angular/common';

/**
 * The route that a page shows, without its query. The rest of the address is only where the client was
 * loaded from: a folder named "calls" there makes no call page.
 */
export function pageRoute(location: Location): string {
  return location.path().replace(/\?.*$/, '');
}

/** A call's own window. */
export function isCallPage(route: string): boolean {
  return route.startsWith('/calls/');
}

import { Location } from '@angular/common';

/**
 * The route that a page shows, without its query. It leaves out the folder that the client is served from,
 * which could be called "calls" without being a call page.
 */
export function pageRoute(location: Location): string {
  return location.path().replace(/\?.*$/, '');
}

/** Whether the route belongs to a call's own window. */
export function isCallPage(route: string): boolean {
  return route.startsWith('/calls/');
}

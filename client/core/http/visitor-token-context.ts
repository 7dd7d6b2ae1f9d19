import { HttpContext, HttpContextToken } from '@angular/common/http';

/** A visitor of a call room has no session: their requests carry the room's token instead. */
export const visitorTokenContext = new HttpContextToken<string | null>(() => null);

export function withVisitorToken(token: string): HttpContext {
  return new HttpContext().set(visitorTokenContext, token);
}

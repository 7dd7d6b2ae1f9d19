import { HttpContext, HttpContextToken } from '@angular/common/http';

/** The call room's token, which requests of a visitor carry: visitors have no session. */
export const visitorTokenContext = new HttpContextToken<string | null>(() => null);

export function withVisitorToken(token: string): HttpContext {
  return new HttpContext().set(visitorTokenContext, token);
}

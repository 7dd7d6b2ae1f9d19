import { HttpContext, HttpContextToken } from '@angular/common/http';

/** Null tries reads again only, true any method, false nothing. */
export const retryContext = new HttpContextToken<boolean | null>(() => null);

export function withRetry(retry: boolean): HttpContext {
  return new HttpContext().set(retryContext, retry);
}

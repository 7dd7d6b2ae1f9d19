import { HttpContext, HttpContextToken } from '@angular/common/http';

/** Which requests are repeated: `null` only reads, `true` all, `false` none. */
export const retryContext = new HttpContextToken<boolean | null>(() => null);

export function withRetry(retry: boolean): HttpContext {
  return new HttpContext().set(retryContext, retry);
}

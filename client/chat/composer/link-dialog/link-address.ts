import { UrlUtils } from '@client/core/utils/web/url-utils';

/** Where a link leads that was typed as "example.com" or as "mailto:ann@example.com". */
export function linkAddress(typed: string): string {
  const address = typed.trim();
  return /^mailto:/i.test(address) ? address : UrlUtils.normalizeUrl(address);
}

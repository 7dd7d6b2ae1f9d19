/** Addresses as people type them. */
export class UrlUtils {
  /** Adds "https://" to an address without a web scheme. */
  static normalizeUrl(text: string): string {
    return !text || /^https?:\/\//i.test(text) ? text : `https://${text}`;
  }

  /** Checks a link from outside: gives it back only if it is an absolute web address. */
  static toSafeExternalUrl(url: string | undefined): string | undefined {
    return url && /^https?:$/.test(URL.parse(url)?.protocol ?? '') ? url : undefined;
  }
}

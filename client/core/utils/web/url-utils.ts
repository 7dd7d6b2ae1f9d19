/** Addresses as people type them. */
export class UrlUtils {
  /** "example.com" becomes a web address; what has a web scheme stays. */
  static normalizeUrl(text: string): string {
    return !text || /^https?:\/\//i.test(text) ? text : `https://${text}`;
  }

  /** For links that come from outside: nothing unless it is an absolute web address. */
  static toSafeExternalUrl(url: string | undefined): string | undefined {
    return url && /^https?:$/.test(URL.parse(url)?.protocol ?? '') ? url : undefined;
  }
}

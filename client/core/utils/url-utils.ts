/** Addresses as people type them. */
export class UrlUtils {
  /** "example.com" becomes a web address; what has a web scheme stays. */
  static normalizeUrl(text: string): string {
    return !text || /^https?:\/\//i.test(text) ? text : `https://${text}`;
  }
}

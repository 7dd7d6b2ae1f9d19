/** Something that goes out with a text. Only the feature that has brought it knows what it holds. */
export interface Enclosure<Content = unknown> {
  readonly id: string;
  /** Says which feature that is. */
  readonly kind: string;
  readonly content: Content;
  /** It can be written down as JSON, and then outlasts the page. */
  readonly isKept?: boolean;
}

/** Something that goes out with a text. Only the feature that has brought it knows what it holds. */
export interface Enclosure<Content = unknown> {
  readonly id: string;
  /** The name that its feature has given to this kind. */
  readonly kind: string;
  readonly content: Content;
  /** Whether its content can be written as JSON, so that it is stored with the draft. */
  readonly isKept?: boolean;
  /** Gives what is stored in place of a content that can't be written itself. */
  readonly toKeep?: () => Content;
}

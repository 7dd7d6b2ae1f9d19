/*
 * What the stand-in's half inside a page and the half in the host's process tell each other.
 */

export interface KeyInput {
  readonly type: 'keyDown';
  readonly key: string;
  readonly code: string;
  readonly isAutoRepeat: boolean;
  readonly isComposing: boolean;
  readonly shift: boolean;
  readonly control: boolean;
  readonly alt: boolean;
  readonly meta: boolean;
}

export type PageMessage =
  /** A new document begins; its questions carry this id. */
  | { readonly kind: 'document'; readonly id: string }
  /** Answered as soon as the host has sent something. */
  | { readonly kind: 'receive' }
  | { readonly kind: 'invoke' | 'send'; readonly channel: string; readonly values: readonly unknown[] }
  /** Neither the host nor the page wanted the key. */
  | { readonly kind: 'unused-key'; readonly input: KeyInput }
  | { readonly kind: 'context-menu'; readonly x: number; readonly y: number };

/** What the page can't go on without: may this happen? */
export type PageQuestion =
  | { readonly kind: 'open'; readonly url: string; readonly frameName: string; readonly features: string }
  | { readonly kind: 'navigate'; readonly url: string }
  | { readonly kind: 'permission'; readonly name: string }
  | { readonly kind: 'key'; readonly input: KeyInput };

export interface SentMessage {
  readonly channel: string;
  readonly values: readonly unknown[];
}

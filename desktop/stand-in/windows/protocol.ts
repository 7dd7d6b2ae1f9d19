/* The messages between the two halves of the stand-in, one in the page and one in the host's process. */

import type { MediaPermission } from '../media/media-requests';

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
  /** A new document has started. Its questions carry this id. */
  | { readonly kind: 'document'; readonly id: string }
  /** Asks for the next message from the host, and is answered when there is one. */
  | { readonly kind: 'receive' }
  | { readonly kind: 'invoke' | 'send'; readonly channel: string; readonly values: readonly unknown[] }
  /** Asks for camera and microphone, or for a screen. The only message that frames may send too. */
  | { readonly kind: 'media'; readonly permission: MediaPermission }
  /** A key that neither the host nor the page has handled. */
  | { readonly kind: 'unused-key'; readonly input: KeyInput }
  | { readonly kind: 'context-menu'; readonly x: number; readonly y: number };

/** A question that the page has to wait for: whether something may happen. */
export type PageQuestion =
  | { readonly kind: 'open'; readonly url: string; readonly frameName: string; readonly features: string }
  | { readonly kind: 'navigate'; readonly url: string }
  | { readonly kind: 'permission'; readonly name: string }
  | { readonly kind: 'key'; readonly input: KeyInput };

export interface SentMessage {
  readonly channel: string;
  readonly values: readonly unknown[];
}

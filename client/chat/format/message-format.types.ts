import type { CurrentNames, Lookup } from '@common/messages/plain-text';

/** How an emoji is drawn: the system's text, or an image of the org's own. */
export interface EmojiDrawing {
  readonly native: string;
  readonly imageUrl?: string;
}

export type EmojiLookup = (id: string) => EmojiDrawing | undefined;

export interface ChannelResolution {
  readonly status: 'resolved' | 'loading' | 'unresolvable';
  readonly name?: string;
}

export type ChannelResolutions = Lookup<ChannelResolution>;

/** The names and pictures that a text is drawn with: the current ones, whatever the text says. */
export interface ReaderContext extends CurrentNames {
  readonly emojiLookup?: EmojiLookup;
  readonly channelResolutions?: ChannelResolutions;
}

/** `forEditor` keeps the id of every mention, even where a reader can't open it. */
export interface RenderContext extends ReaderContext {
  readonly forEditor?: boolean;
}

import { MessageBlockType } from '@common/protocol/chat-enums';
import { ChatMessage, MessageBlock } from '@common/protocol/chat-records';

/** A GIF as the GIF service describes it. Widths and heights are texts there. */
export interface GiphyGif {
  readonly id: string;
  readonly slug: string;
  readonly title?: string;
  readonly alt_text?: string;
  readonly rating?: string;
  readonly images: {
    readonly fixed_width: { readonly url: string };
    readonly downsized_small: { readonly mp4: string; readonly width: string; readonly height: string };
  };
}

/** A GIF in a message. Whoever wrote the message chose its values, so they may be anything. */
export interface GiphyMessageBlock extends MessageBlock {
  readonly type: typeof MessageBlockType.GiphyMessageBlock;
  readonly slug?: string;
  /** The address of the film that plays in the message. */
  readonly src?: string;
  readonly width?: number;
  readonly height?: number;
  readonly altText?: string;
  readonly contentRating?: string;
}

export const gifsIn = ({ body }: Pick<ChatMessage, 'body'>): readonly GiphyMessageBlock[] =>
  body.filter((block): block is GiphyMessageBlock => block.type === MessageBlockType.GiphyMessageBlock);

export function toBlock({ slug, title, alt_text, rating, images }: GiphyGif): GiphyMessageBlock {
  const { mp4, width, height } = images.downsized_small;
  return {
    type: MessageBlockType.GiphyMessageBlock,
    slug,
    src: mp4,
    width: Number.parseInt(width, 10),
    height: Number.parseInt(height, 10),
    altText: alt_text || title,
    contentRating: rating,
  };
}

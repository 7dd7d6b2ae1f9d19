import { CallReaction } from '@common/calls/call-relay';

import { nativeEmojiFor, parseEmojiName } from '@client/ui-kit/emoji/emoji-index';
import { CustomEmoji, CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';

export const RAISED_HAND_MS = 15_000;
const REACTION_MS = 3000;

/** How long a reaction shows beside the person. */
export const reactionLife = ({ type }: Pick<CallReaction, 'type'>): number =>
  type === 'raise-hand' ? RAISED_HAND_MS : REACTION_MS;

/** The name of an emoji, without the colons around its code. */
export const emojiNameOf = (emojiCode: string) => emojiCode.replace(/^:|:$/g, '');

/** What draws a reaction that isn't a standard emoji: the org's own of that name, or the picture that came with it. */
export function customReaction(
  emojiCode: string,
  customEmojis: CustomEmojiMap,
  imageUrl?: string,
): CustomEmoji | undefined {
  const name = emojiNameOf(emojiCode);
  const image = customEmojis.get(name)?.imageUrl ?? imageUrl;
  return image ? { id: name, name, imageUrl: image } : undefined;
}

export function isStandardEmoji(emojiCode: string): boolean {
  const { baseId, skinTone } = parseEmojiName(emojiCode);
  return nativeEmojiFor(baseId, skinTone) !== null;
}

import { nativeEmojiFor, parseEmojiName } from '@client/ui-kit/emoji/emoji-index';
import { CustomEmoji, CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';

/** Without the colons around it. */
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

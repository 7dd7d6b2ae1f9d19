import { parseEmojiName } from '@client/ui-kit/emoji/emoji-index';
import { MessageReaction } from '@common/protocol/chat-records';

/** One chip: an emoji in all skin tones that people chose. */
export interface ReactionGroup {
  /** The code without a skin tone. */
  readonly baseName: string;
  readonly variants: readonly MessageReaction[];
  readonly totalCount: number;
  readonly includesSelf: boolean;
  readonly emojiGroupTimestamp?: string;
}

export function baseNameOf(emoji: string): string {
  const { baseId, skinTone } = parseEmojiName(emoji);
  return skinTone ? `:${baseId}:` : emoji;
}

/** Chips stand in the order in which their emoji were first used. */
export function mapReactions(reactions: readonly MessageReaction[], userId: string): ReactionGroup[] {
  const groups = Map.groupBy(reactions, ({ emoji }) => baseNameOf(emoji));
  return Array.from(groups, ([baseName, variants]) => ({
    baseName,
    variants,
    totalCount: variants.reduce((sum, { userIds }) => sum + userIds.length, 0),
    includesSelf: variants.some(({ userIds }) => userIds.includes(userId)),
    emojiGroupTimestamp: variants
      .flatMap(({ emojiGroupTimestamp }) => emojiGroupTimestamp ?? [])
      .reduce<string | undefined>((first, time) => (first && first <= time ? first : time), undefined),
  })).sort(({ emojiGroupTimestamp: a = '' }, { emojiGroupTimestamp: b = '' }) =>
    a < b ? -1 : Number(a > b),
  );
}

/** The exact code that takes a person's reaction away. */
export function ownVariant({ variants }: ReactionGroup, userId: string): string | undefined {
  return variants.find(({ userIds }) => userIds.includes(userId))?.emoji;
}

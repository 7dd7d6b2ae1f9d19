import { DateUtils } from '@client/core/dates/date-utils';
import { nativeEmojiFor, parseEmojiName } from '@client/ui-kit/emoji/emoji-index';
import { CustomEmoji, CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';
import { UserStatus } from '@common/protocol/people-records';

const FALLBACK_EMOJI = 'speech_balloon';

export interface ShownEmoji {
  readonly name: string;
  readonly custom?: CustomEmoji;
}

/**
 * The emoji to show, or a stand-in: the org's emoji may still be loading, or the emoji may have been deleted.
 */
export function shownStatusEmoji(
  statusEmoji: string | undefined,
  customEmojis: CustomEmojiMap,
  hasLoadedCustomEmojis: boolean,
): ShownEmoji {
  if (!statusEmoji) {
    return { name: FALLBACK_EMOJI };
  }
  const { baseId, skinTone } = parseEmojiName(statusEmoji);
  const custom = customEmojis.get(baseId);
  if (custom) {
    return { name: statusEmoji, custom: { ...custom, id: custom.name } };
  }
  const isGone = hasLoadedCustomEmojis && nativeEmojiFor(baseId, skinTone) === null;
  return { name: isGone ? FALLBACK_EMOJI : statusEmoji };
}

/** The time at which the status ends by itself, with its date if that isn't today. */
export function clearAfterText(status: UserStatus | null | undefined, now: Date): string | undefined {
  return status?.clearAfterDateTime
    ? DateUtils.getRelativeFutureDate(status.clearAfterDateTime, now)
    : undefined;
}

import { EmojiDataAdapter } from './emoji-data-adapter';
import { parseEmojiName } from './emoji-index';
import { CustomEmojiMap, EmojiRecord, customEmojiRecord } from './emoji-record';
import { EmojiSearchService } from './emoji-search.service';

/** How the emoji of a message is drawn: its text, or the image of one of the org's own. */
export type DrawnEmoji = Pick<EmojiRecord, 'native' | 'imageUrl'>;

/**
 * Creates the look-up with which messages and composers draw emoji. It reads the org's emoji at each call, so
 * that a text drawn later also shows newer ones.
 */
export function createEmojiLookup(
  emojiSearchService: EmojiSearchService,
  emojiDataAdapter: EmojiDataAdapter,
  customEmojiMap: () => CustomEmojiMap,
): (id: string) => DrawnEmoji | undefined {
  return (id) => {
    const { baseId, skinTone } = parseEmojiName(id);
    const standard = skinTone
      ? emojiDataAdapter.getSkinVariant(baseId, skinTone)
      : emojiSearchService.getEmojiByName(`:${id}:`);
    if (standard) {
      return { native: standard.native };
    }
    const imageUrl = customEmojiMap().get(id)?.imageUrl;
    return imageUrl ? { native: '', imageUrl } : undefined;
  };
}

/** An emoji on a button of its own: a reaction, a pinned or a frequent one. */
export interface DisplayedEmoji {
  readonly id: string;
  readonly colons: string;
  readonly name: string;
  readonly custom?: EmojiRecord;
}

/**
 * Finds an emoji by name, in the person's own skin tone. The org's emoji win over standard ones. One that was renamed is
 * found by its former names, too, and goes by the current one.
 */
export function resolveEmojiForDisplay(
  emojiName: string,
  customEmojiMap: CustomEmojiMap,
  emojiSearchService: EmojiSearchService,
): DisplayedEmoji | undefined {
  const { baseId } = parseEmojiName(emojiName);
  const named = customEmojiMap.get(baseId);
  const ofOrg = named?.currentName ? customEmojiMap.get(named.currentName) : named;
  if (ofOrg) {
    const custom = customEmojiRecord(ofOrg);
    return { id: custom.id, name: custom.name, colons: custom.colons, custom };
  }
  const standard = emojiSearchService.getEmojiByName(`:${baseId}:`);
  return (
    standard && {
      id: standard.id,
      name: standard.name,
      colons: standard.colons + (standard.skinVariations ? emojiSearchService.getEmojiSkinTone() : ''),
    }
  );
}

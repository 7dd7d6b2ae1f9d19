import { Service } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';

import { emojiEntries, entryOfUnified, skinToneSuffix, unifiedOf } from './emoji-index';
import { seedFrequentlyUsed } from './emoji-preferences';
import { EmojiRecord, toEmojiRecord } from './emoji-record';

let loading: Promise<typeof import('./emoji-catalog')> | undefined;

/** Resolves once emoji can be searched; what finds them loads with the first call. */
export async function initEmojiData(): Promise<typeof import('./emoji-catalog')> {
  if (!loading) {
    seedFrequentlyUsed();
    loading = importAgain(() => import('./emoji-catalog'));
    // Offline the next search tries again.
    loading.catch(() => (loading = undefined));
  }
  return loading;
}

/** The standard emoji: by code, by text, by tone and by search. */
@Service()
export class EmojiDataAdapter {
  /** Best first, all without a skin tone. */
  async search(query: string): Promise<EmojiRecord[]> {
    const { findEmojis } = await initEmojiData();
    return findEmojis(query);
  }

  /** By its code ":name:", or that of an alias. */
  getEmojiByColons(colons: string): EmojiRecord | undefined {
    const [, id = ''] = /^:(.+):$/.exec(colons) ?? [];
    const entry = emojiEntries.get(id);
    return entry?.name ? toEmojiRecord(entry) : undefined;
  }

  /** Any skin tone of an emoji leads to the emoji itself. */
  getEmojiByNative(native: string): EmojiRecord | undefined {
    const entry = entryOfUnified(unifiedOf(native));
    return entry && this.getEmojiByColons(`:${entry.shortNames[0]}:`);
  }

  /** Tone 1 means none. An emoji without that tone stays plain. */
  getSkinVariant(id: string, tone: number): Pick<EmojiRecord, 'id' | 'native' | 'colons'> | undefined {
    const entry = emojiEntries.get(id);
    if (!entry?.name) {
      return undefined;
    }
    const emoji = toEmojiRecord(entry, tone);
    return { id: emoji.id, native: emoji.native, colons: `:${emoji.id}:${skinToneSuffix(tone)}` };
  }
}

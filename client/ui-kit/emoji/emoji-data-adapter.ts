import { Service } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';

import { emojiNamed, skinToneSuffix } from './emoji-index';
import { seedFrequentlyUsed } from './emoji-preferences';
import { EmojiRecord, toEmojiRecord } from './emoji-record';

let loading: Promise<typeof import('./emoji-catalog')> | undefined;

/** Resolves when emoji can be searched. The first call loads the data for that. */
export async function initEmojiData(): Promise<typeof import('./emoji-catalog')> {
  if (!loading) {
    seedFrequentlyUsed();
    loading = importAgain(() => import('./emoji-catalog'));
    // After a failure, offline for instance, the next search tries again.
    loading.catch(() => (loading = undefined));
  }
  return loading;
}

/** The standard emoji: by code, by tone and by search. */
@Service()
export class EmojiDataAdapter {
  /** Finds emoji, best first and without a skin tone. */
  async search(query: string): Promise<EmojiRecord[]> {
    const { findEmojis } = await initEmojiData();
    return findEmojis(query);
  }

  /** Finds an emoji by its code ":name:" or that of an alias. */
  getEmojiByColons(colons: string): EmojiRecord | undefined {
    const [, id = ''] = /^:(.+):$/.exec(colons) ?? [];
    const entry = emojiNamed(id);
    return entry?.name ? toEmojiRecord(entry) : undefined;
  }

  /** The emoji in a skin tone; 1 means none. An emoji that doesn't have the tone stays plain. */
  getSkinVariant(id: string, tone: number): Pick<EmojiRecord, 'id' | 'native' | 'colons'> | undefined {
    const entry = emojiNamed(id);
    if (!entry?.name) {
      return undefined;
    }
    const emoji = toEmojiRecord(entry, tone);
    return { id: emoji.id, native: emoji.native, colons: `:${emoji.id}:${skinToneSuffix(tone)}` };
  }
}

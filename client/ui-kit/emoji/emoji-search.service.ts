import { Service, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';

import { EmojiDataAdapter } from './emoji-data-adapter';
import { parseEmojiName, skinToneSuffix } from './emoji-index';
import { SKIN_TONE_KEY, frequentlyUsedIds, readSkinToneSuffix, writeSkinTone } from './emoji-preferences';
import { EmojiRecord, uniqueEmojis } from './emoji-record';

/** Finds standard emoji, and knows the person's skin tone. */
@Service()
export class EmojiSearchService {
  private readonly adapter = inject(EmojiDataAdapter);
  private readonly skinToneSuffix = signal(readSkinToneSuffix());

  /** ":skin-tone-N:", or nothing for plain emoji. */
  readonly getEmojiSkinTone = this.skinToneSuffix.asReadonly();
  /** From 1 (none) to 6. */
  readonly skinTone = computed(() => parseEmojiName(`:emoji:${this.skinToneSuffix()}`).skinTone ?? 1);

  constructor() {
    // Another window has chosen a tone or cleared the storage.
    fromEvent<StorageEvent>(window, 'storage')
      .pipe(takeUntilDestroyed())
      .subscribe(({ key }) => {
        if (key === SKIN_TONE_KEY || key === null) {
          this.refreshSkinTone();
        }
      });
  }

  /**
   * Finds emoji, best first: the exact name, then short names that begin with the query (the most used ones
   * first), then all other matches.
   */
  async search(query: string): Promise<EmojiRecord[]> {
    // Codes and emoticons are exact, and searching names for ":D" would find nothing.
    if (query.startsWith(':')) {
      return this.adapter.search(query);
    }
    const [matches, byCode] = await Promise.all([
      this.adapter.search(query),
      this.adapter.search(`:${query}`),
    ]);
    const terms = query.toLowerCase().split(' ');
    const named = matches.filter(({ name, colons }) =>
      terms.every((term) => name.toLowerCase().includes(term) || colons.toLowerCase().includes(term)),
    );
    const ofThisName = this.getEmojiByName(`:${query.toLowerCase()}:`) ?? [];
    const usual = frequentlyUsedIds().flatMap((id) => byCode.find((emoji) => emoji.id === id) ?? []);
    return uniqueEmojis([ofThisName, usual, byCode, named.length ? named : matches].flat());
  }

  getEmojiByName(colons: string): EmojiRecord | undefined {
    return this.adapter.getEmojiByColons(colons);
  }

  /** From 1 (none) to 6. */
  chooseSkinTone(tone: number): void {
    writeSkinTone(tone);
    this.skinToneSuffix.set(skinToneSuffix(tone));
  }

  refreshSkinTone(): void {
    this.skinToneSuffix.set(readSkinToneSuffix());
  }
}

import { Service, inject } from '@angular/core';

import { EmojiDataAdapter } from '@client/ui-kit/emoji/emoji-data-adapter';
import { createEmojiLookup } from '@client/ui-kit/emoji/emoji-lookup';
import { EmojiRecord, customEmojiRecord, inTone } from '@client/ui-kit/emoji/emoji-record';
import { EmojiSearchService } from '@client/ui-kit/emoji/emoji-search.service';

import { COMPOSER_DIRECTORY } from './org-composer-directory';

/** The emoji that a person can write: the standard ones in their own skin tone, then those of the org. */
@Service()
export class ComposerEmojiService {
  private readonly standard = inject(EmojiSearchService);
  private readonly customEmojis = inject(COMPOSER_DIRECTORY).customEmojis;

  readonly lookup = createEmojiLookup(this.standard, inject(EmojiDataAdapter), () => this.customEmojis());

  /** An empty query finds nothing, but it loads the emoji data that the next query needs. */
  async search(query: string): Promise<EmojiRecord[]> {
    const found = await this.standard.search(query);
    const name = query.toLowerCase();
    const ofOrg = [...this.customEmojis().values()].filter(
      (emoji) =>
        name &&
        !emoji.currentName &&
        [emoji.name, ...(emoji.keywords ?? [])].some((word) => word.toLowerCase().includes(name)),
    );
    return [
      ...found.map((emoji) => inTone(emoji, this.standard.skinTone())),
      ...ofOrg.map(customEmojiRecord),
    ];
  }

  /** The first emoji that is meant by ":)" and the like. */
  async forEmoticon(text: string): Promise<EmojiRecord | undefined> {
    return (await this.standard.search(text))[0];
  }
}

import { Service, inject, signal } from '@angular/core';

import { EmojiDataAdapter } from '@client/ui-kit/emoji/emoji-data-adapter';
import { createEmojiLookup } from '@client/ui-kit/emoji/emoji-lookup';
import { CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';
import { EmojiSearchService } from '@client/ui-kit/emoji/emoji-search.service';

/** The emoji that messages and reactions are drawn with: the standard ones and the org's own. */
@Service()
export class MessageEmoji {
  readonly customEmojiMap = signal<CustomEmojiMap>(new Map()).asReadonly();
  /** One for all messages. */
  readonly lookup = createEmojiLookup(
    inject(EmojiSearchService),
    inject(EmojiDataAdapter),
    this.customEmojiMap,
  );
}

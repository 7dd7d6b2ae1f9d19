import { Service, inject } from '@angular/core';

import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { EmojiDataAdapter } from '@client/ui-kit/emoji/emoji-data-adapter';
import { createEmojiLookup } from '@client/ui-kit/emoji/emoji-lookup';
import { EmojiSearchService } from '@client/ui-kit/emoji/emoji-search.service';

/** The emoji that messages and reactions are drawn with: the standard ones and the org's own. */
@Service()
export class MessageEmoji {
  readonly customEmojiMap = inject(CustomEmojisFacade).customEmojiMap;
  /** Shared by all messages. */
  readonly lookup = createEmojiLookup(
    inject(EmojiSearchService),
    inject(EmojiDataAdapter),
    this.customEmojiMap,
  );
}

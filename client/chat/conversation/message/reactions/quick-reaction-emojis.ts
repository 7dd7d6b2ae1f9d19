import { Service, computed, inject } from '@angular/core';

import { PersonSettingsFacade } from '@client/orgs/person-settings/person-settings.facade';
import { DisplayedEmoji, resolveEmojiForDisplay } from '@client/ui-kit/emoji/emoji-lookup';
import { DEFAULT_FREQUENT_EMOJIS, frequentlyUsedIds } from '@client/ui-kit/emoji/emoji-preferences';
import { EmojiSearchService } from '@client/ui-kit/emoji/emoji-search.service';

import { MessageEmoji } from '../text/message-emoji';

/** An emoji on a button that reacts at once. */
export type QuickEmoji = DisplayedEmoji;

const PINNED = 3;
/** How many emoji the menu shows, pinned and frequent ones together. */
const IN_MENU = 9;

/** The emoji of these names, each once, up to `count`. Names that nobody knows are passed over. */
export function distinctEmojis(
  names: readonly string[],
  count: number,
  resolve: (name: string) => QuickEmoji | undefined,
  taken: readonly QuickEmoji[] = [],
): QuickEmoji[] {
  const ids = new Set(taken.map(({ id }) => id));
  const emojis: QuickEmoji[] = [];
  for (const name of names) {
    if (emojis.length >= count) {
      break;
    }
    const emoji = resolve(name);
    if (emoji && !ids.has(emoji.id)) {
      ids.add(emoji.id);
      emojis.push(emoji);
    }
  }
  return emojis;
}

/** The emoji that a person reaches without the panel: those they pinned, and those they use most. */
@Service()
export class QuickReactionEmojis {
  private readonly pinned = inject(PersonSettingsFacade).pinnedEmojis;
  private readonly search = inject(EmojiSearchService);
  private readonly custom = inject(MessageEmoji).customEmojiMap;

  readonly pinnedEmojiVMs = computed(() =>
    distinctEmojis((this.pinned() ?? []).slice(0, PINNED), PINNED, this.resolve),
  );

  /** Call it when a menu opens: the counts lie in the browser's storage, which no signal follows. */
  frequent(): QuickEmoji[] {
    const pinned = this.pinnedEmojiVMs();
    const names = [...frequentlyUsedIds(), ...DEFAULT_FREQUENT_EMOJIS];
    return distinctEmojis(names, IN_MENU - pinned.length, this.resolve, pinned);
  }

  private readonly resolve = (name: string) => resolveEmojiForDisplay(name, this.custom(), this.search);
}

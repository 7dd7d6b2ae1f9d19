import { Service, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { DisplayedEmoji, resolveEmojiForDisplay } from '@client/ui-kit/emoji/emoji-lookup';
import { addFrequentlyUsed } from '@client/ui-kit/emoji/emoji-preferences';
import { EmojiSearchService } from '@client/ui-kit/emoji/emoji-search.service';
import { ChatMessage } from '@common/protocol/chat-records';

import { HalvioFacade } from '../../../store/halvio-facade';
import { MessageEmoji } from '../text/message-emoji';
import { QuickEmoji } from './quick-reaction-emojis';
import { ReactionGroup, baseNameOf, ownVariant } from './reaction-groups';

/** How the signed-in person reacts to messages. Toasts tell of failures. */
@Service()
export class ReactionCommands {
  private readonly store = inject(HalvioFacade);
  private readonly auth = inject(AuthFacade);
  private readonly search = inject(EmojiSearchService);
  private readonly custom = inject(MessageEmoji).customEmojiMap;

  /** Adds the person's reaction to a chip, or takes it away. */
  async toggle(chatId: string, messageId: string, group: ReactionGroup): Promise<void> {
    const own = ownVariant(group, this.auth.currentUserId() ?? '');
    if (own) {
      await this.store.removeReaction(chatId, messageId, own).catch(() => undefined);
    } else {
      await this.join(chatId, messageId, group.baseName, group.emojiGroupTimestamp);
    }
  }

  /**
   * An emoji that is there already, in some skin tone or under a former name, joins its chip, in the person's own tone.
   */
  async add(chatId: string, { id, reactions = [] }: ChatMessage, emoji: string): Promise<void> {
    const idOf = (code: string) => this.find(code)?.id ?? baseNameOf(code);
    const group = reactions.filter((reaction) => idOf(reaction.emoji) === idOf(emoji));
    const me = this.auth.currentUserId() ?? '';
    if (group.some(({ userIds }) => userIds.includes(me))) {
      return;
    }
    if (group[0]) {
      const [first] = group.flatMap(({ emojiGroupTimestamp }) => emojiGroupTimestamp ?? []).sort();
      await this.join(chatId, id, baseNameOf(group[0].emoji), first);
    } else {
      await this.store.addReaction(chatId, id, emoji, new Date().toISOString()).catch(() => undefined);
    }
  }

  async addQuick(chatId: string, message: ChatMessage, { colons, id }: QuickEmoji): Promise<void> {
    addFrequentlyUsed(id);
    await this.add(chatId, message, colons);
  }

  /** An emoji that the org has deleted can't be added any more. */
  private async join(chatId: string, messageId: string, baseName: string, since?: string): Promise<void> {
    const emoji = this.find(baseName);
    if (emoji) {
      const code = emoji.custom ? baseName : emoji.colons;
      await this.store.addReaction(chatId, messageId, code, since).catch(() => undefined);
    }
  }

  private find(emoji: string): DisplayedEmoji | undefined {
    return resolveEmojiForDisplay(emoji, this.custom(), this.search);
  }
}

import { Extensions } from '@tiptap/core';

import { EmojiRecord } from '@client/ui-kit/emoji/emoji-record';
import { MentionItemRenderer } from '@client/ui-kit/mentions/mention-item-renderer';

import { emojiAttributes } from '../editor/emoticons';
import { emojiRow } from './emoji-suggestions';
import { SuggestionItem } from './mention-suggestions';
import { suggestionExtension } from './suggestion-extension';

type Found<Item> = Item[] | Promise<Item[]>;

/** Finds what the popups offer. */
export interface SuggestionSearch {
  searchMentions(query: string): Found<SuggestionItem>;
  searchChannels(query: string): Found<SuggestionItem>;
  searchEmojis(query: string): Found<EmojiRecord>;
  searchSlashCommands(query: string): Found<SuggestionItem>;
  offersSlashCommands(text: string): boolean;
  /** Returns false for a command that is only written into the text. */
  runSlashCommand(item: SuggestionItem): boolean;
}

/**
 * What follows the colon in an emoticon. No emoji is offered for it, since Enter after ":)" has to send the message.
 */
const EMOTICON_REST = /^[-^']?[)(\\/|*>DPpOobSsXx3]$/;

const drawItem = (item: SuggestionItem) =>
  MentionItemRenderer.renderMentionItem({ ...item, value: item.label });

export function suggestionExtensions(search: SuggestionSearch): Extensions {
  return [
    suggestionExtension<SuggestionItem>({
      name: 'mentionSuggestion',
      trigger: '@',
      allowsBlanks: true,
      find: (query) => search.searchMentions(query),
      draw: drawItem,
      contentOf: ({ id, label, isUserGroup }) => ({
        type: isUserGroup ? 'groupMention' : 'mention',
        attrs: { id, label },
      }),
    }),
    suggestionExtension<SuggestionItem>({
      name: 'channelMentionSuggestion',
      trigger: '#',
      allowsBlanks: true,
      find: (query) => search.searchChannels(query),
      draw: drawItem,
      contentOf: ({ id, label }) => ({ type: 'channelMention', attrs: { id, label } }),
    }),
    suggestionExtension<EmojiRecord>({
      name: 'emojiSuggestion',
      trigger: ':',
      find: (query) => (EMOTICON_REST.test(query) ? [] : search.searchEmojis(query)),
      draw: emojiRow,
      contentOf: (emoji) => ({ type: 'halvioEmoji', attrs: { ...emojiAttributes(emoji) } }),
    }),
    suggestionExtension<SuggestionItem>({
      name: 'slashCommandSuggestion',
      trigger: '/',
      isOnlyAtStart: true,
      isOffered: (text) => search.offersSlashCommands(text),
      find: (query) => search.searchSlashCommands(query),
      draw: drawItem,
      run: (item) => search.runSlashCommand(item),
      // Ends with a blank, since the arguments follow.
      contentOf: ({ label }) => `${label} `,
    }),
  ];
}

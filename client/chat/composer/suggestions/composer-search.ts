import { Signal, computed } from '@angular/core';

import { EmojiRecord } from '@client/ui-kit/emoji/emoji-record';

import { ComposerDirectory, OfferedCommand } from '../composer-directory';
import { MentionChannel, searchChannels } from './channel-suggestions';
import { searchSlashCommands } from './command-suggestions';
import {
  SuggestionItem,
  searchBroadcasts,
  searchGroups,
  searchPeople,
  withGroupSuggestions,
} from './mention-suggestions';
import { exactFirst } from './suggestion-order';
import type { SuggestionSearch } from './suggestion-sources';

/** Whom and what one composer offers. */
export interface SearchScope {
  readonly userIds: Signal<readonly string[]>;
  readonly channels: Signal<readonly MentionChannel[]>;
  readonly offersBroadcasts: Signal<boolean>;
  /** The chat whose groups can be mentioned; without one no groups are offered. */
  readonly groupsChatId: Signal<string | undefined>;
  readonly commands: Signal<readonly OfferedCommand[]>;
  /** Runs a command of the client. Returns whether it is one. */
  readonly runCommand: (command: string) => boolean;
}

/** Answers the popups from what the client knows of the org. */
export class ComposerSearch implements SuggestionSearch {
  private readonly people = computed(() => {
    const people = this.directory.people();
    return this.scope.userIds().flatMap((id) => people.get(id) ?? []);
  });

  constructor(
    private readonly directory: ComposerDirectory,
    private readonly emoji: { search(query: string): Promise<EmojiRecord[]> },
    private readonly scope: SearchScope,
  ) {}

  searchMentions(query: string): SuggestionItem[] | Promise<SuggestionItem[]> {
    const people = searchPeople(this.people(), query, (person) => this.directory.personMatch(person));
    const broadcasts = this.scope.offersBroadcasts() ? searchBroadcasts(query) : [];
    const chatId = this.scope.groupsChatId();
    const loading = chatId && this.directory.loadGroups(chatId);
    const all = () => {
      const groups = chatId ? searchGroups(this.directory.groupsOf(chatId), query) : [];
      return exactFirst(withGroupSuggestions(people, broadcasts, groups), query);
    };
    // People who are known are offered at once: Enter must not send the message while groups are on their way.
    return loading && !people.length && !broadcasts.length ? loading.then(all) : all();
  }

  searchChannels(query: string): SuggestionItem[] {
    return exactFirst(searchChannels(this.scope.channels(), query), query);
  }

  searchEmojis(query: string): Promise<EmojiRecord[]> {
    return this.emoji.search(query);
  }

  searchSlashCommands(query: string): SuggestionItem[] {
    return exactFirst(searchSlashCommands(this.scope.commands(), query), `/${query}`);
  }

  runSlashCommand({ label }: SuggestionItem): boolean {
    return this.scope.runCommand(label);
  }

  /** Slash commands are offered only while the text holds nothing but a command and its arguments. */
  offersSlashCommands(text: string): boolean {
    return (
      this.scope.commands().length > 0 && /^(?:\/\S+(?:\s.*)?|\/?)$/s.test(text.replaceAll('\u200B', ''))
    );
  }
}

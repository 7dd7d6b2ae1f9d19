import { Signal } from '@angular/core';

import { OrgUser } from '@client/orgs/users/org-user';
import { CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';

import { ChannelResolutions } from '../format/message-format.types';

export type GroupMatch = MentionMatch & { readonly id: string; readonly value: string };

/** A command such as "/deploy", as composers offer it. */
export interface OfferedCommand {
  /** With its leading slash. */
  readonly command: string;
  readonly description?: string;
  /** How its integration is shown. */
  readonly match?: MentionMatch;
  /** The client runs it itself; all others go to their integration. */
  readonly isOfClient?: boolean;
}

/** The commands that a chat offers or, without a chat id, those of the whole org. */
export interface SlashCommands {
  /** Undefined until they have been loaded. `computed` may call this. */
  of(chatId: string | undefined): readonly OfferedCommand[] | undefined;
  load(chatId: string | undefined): Promise<void>;
  /** Resolves to whether the integration took the command. A failure has been reported by then. */
  run(chatId: string, command: string, text: string): Promise<boolean>;
}

/**
 * What the composer looks up in the org: who can be mentioned, and how everybody is shown. The client
 * answers from its stores, a page of examples from a few fixed people.
 */
export interface ComposerDirectory {
  readonly people: Signal<ReadonlyMap<string, OrgUser>>;
  readonly channelResolutions: Signal<ChannelResolutions>;
  /** The org's own emoji by name. */
  readonly customEmojis: Signal<CustomEmojiMap>;
  /** Composers offer no slash commands where this is missing. */
  readonly slashCommands?: SlashCommands;

  personMatch(person: OrgUser): MentionMatch;

  /** The groups that have members in a channel, or in the channel that a thread belongs to. */
  groupsOf(chatId: string): readonly GroupMatch[];
  /** Gives a promise only if the chat's groups have to be loaded first. */
  loadGroups(chatId: string): Promise<unknown> | undefined;
}

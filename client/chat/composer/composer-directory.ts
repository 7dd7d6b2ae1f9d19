import { Signal } from '@angular/core';

import { OrgUser } from '@client/orgs/users/org-user';
import { CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';

import { ChannelResolutions } from '../format/message-format.types';

/** A command of an installed integration, "/deploy" say. */
export interface SlashCommand {
  /** With its leading slash. */
  readonly command: string;
  readonly description?: string;
  /** How the integration is shown. */
  readonly match?: MentionMatch;
}

/** A user group with the people of one channel that belong to it. */
export type GroupMatch = MentionMatch & { readonly id: string; readonly value: string };

/**
 * What the composer looks up in the org: who can be mentioned, and how everybody is shown. The client
 * answers from its stores, a page of examples from a few fixed people.
 */
export abstract class ComposerDirectory {
  abstract readonly people: Signal<ReadonlyMap<string, OrgUser>>;
  abstract readonly channelResolutions: Signal<ChannelResolutions>;
  /** The org's own emoji by name. */
  abstract readonly customEmojis: Signal<CustomEmojiMap>;

  abstract personMatch(person: OrgUser): MentionMatch;

  /** The groups that have members in a channel, or in the channel that a thread belongs to. */
  abstract groupsOf(chatId: string): readonly GroupMatch[];
  /** A promise while they have to be loaded first. */
  abstract loadGroups(chatId: string): Promise<void> | undefined;

  abstract commandsOf(chatId: string): readonly SlashCommand[];
  /** Tells whether the integration took it; a failure has been reported then. */
  abstract runCommand(chatId: string, command: string, text: string): Promise<boolean>;
}

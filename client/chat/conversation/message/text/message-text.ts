import { CreateComputedOptions, Signal, computed, effect, inject, untracked } from '@angular/core';
import { DomSanitizer, SafeHtml } from '@angular/platform-browser';

import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ChatMessage } from '@common/protocol/chat-records';

import { MessageFormatConverter } from '../../../format/message-format-converter';
import { ChannelMentionResolver } from '../../../mentions/channel-mention-resolver';
import { MentionNames } from '../../../mentions/mention-names';
import { MessageEmoji } from './message-emoji';
import { readableBlocks } from './readable-blocks';
import {
  isPlainMarkup,
  onlyIncludesEmoji,
  withHighlights,
  withPartedWords,
  withoutData,
} from './rendered-text';

const EDITED = '<span class="edited-mark"> (edited)</span>';

export interface RenderedBlock {
  readonly id: string;
  readonly html: string;
  /** The same for the page, whose sanitizer reads everything that isn't marked as safe. */
  readonly shown: string | SafeHtml;
}

/**
 * Equal blocks stay the same. HTML that is marked as safe anew would be drawn again, and a selection in it would be
 * lost.
 */
const KEPT_WHILE_EQUAL: CreateComputedOptions<readonly RenderedBlock[]> = {
  equal: (before, now) =>
    before.length === now.length &&
    before.every(({ id, html }, index) => id === now[index]?.id && html === now[index].html),
};

/** The text of a message as HTML. Create it in a field: it uses `inject`. */
export class MessageText {
  private readonly users = inject(UsersFacade);
  private readonly groups = inject(UserGroupsFacade);
  private readonly channels = inject(ChannelMentionResolver);
  private readonly mentionNames = inject(MentionNames);
  private readonly emojiLookup = inject(MessageEmoji).lookup;
  private readonly sanitizer = inject(DomSanitizer);

  constructor(
    private readonly message: Signal<ChatMessage>,
    private readonly highlights: Signal<readonly string[] | undefined>,
  ) {
    const usesGroups = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableUserGroups);
    effect(() => {
      const mentions = this.readable().map((block) => block.mentions);
      untracked(() => {
        this.users.loadUsersByIds(mentions.flatMap(({ userIds }) => userIds));
        mentions.flatMap(({ channelIds }) => channelIds).forEach((id) => this.channels.resolve(id));
      });
      if (mentions.some(({ groupIds }) => groupIds.length) && usesGroups()) {
        // Without the groups, a mention shows the name that it was written with.
        untracked(() => this.groups.loadGroups().catch(() => undefined));
      }
    });
  }

  private readonly readable = computed(() => readableBlocks(this.message().body));

  /** Whom and what the text names, as they are called now. */
  private readonly names = computed(() =>
    JSON.stringify(
      this.readable().map(({ mentions: { userIds, groupIds, channelIds } }) => [
        userIds.map((id) => this.users.usersMap().get(id)?.displayName),
        groupIds.map((id) => this.groups.groupNamesMap().get(id)),
        channelIds.map((id) => this.channels.resolutions().get(id)),
      ]),
    ),
  );

  readonly blocks = computed((): readonly RenderedBlock[] => {
    // People's records change often. Reading only the names renders the text anew just when it would read
    // differently.
    this.names();
    const context = { ...untracked(this.mentionNames.current), emojiLookup: this.emojiLookup };
    const blocks = this.readable();
    const isEdited = Boolean(this.message().editedDateTime);
    return blocks.map(({ id, text }, index) => {
      const mark = isEdited && index === blocks.length - 1 ? EDITED : '';
      const written = MessageFormatConverter.toHtml(text, context, mark);
      const html = withPartedWords(withHighlights(withoutData(written), this.highlights() ?? []));
      return { id, html, shown: isPlainMarkup(html) ? this.sanitizer.bypassSecurityTrustHtml(html) : html };
    });
  }, KEPT_WHILE_EQUAL);

  /** A message that holds only emoji shows them large. */
  readonly onlyIncludesEmoji = computed(() => {
    const [block, ...others] = this.blocks();
    return block !== undefined && others.length === 0 && onlyIncludesEmoji(block.html);
  });
}

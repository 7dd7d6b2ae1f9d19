import { AsyncPipe } from '@angular/common';
import { Component, computed, inject, input, output } from '@angular/core';

import { MessageContentComponent } from '@client/chat/conversation/message/content/message-content.component';
import { isSystemMessage } from '@client/chat/conversation/message/author/message-author';
import { MessageParts } from '@client/chat/conversation/message/content/message-parts';
import { MessageEmoji } from '@client/chat/conversation/message/text/message-emoji';
import { TimeSincePipe } from '@client/chat/conversation/message/time/time-since.pipe';
import { escapeMarkdownText } from '@client/chat/format/escapes';
import { SearchItemHeaderComponent } from '@client/chat/icons/search-item-header.component';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { EmojiComponent } from '@client/ui-kit/emoji/emoji.component';
import { IconComponent, Thread } from '@client/ui-kit/icons';
import { ActivityItem } from '@common/protocol/activity-records';
import { ChatTypes, MessageBlockType } from '@common/protocol/chat-enums';
import { ChatMessage } from '@common/protocol/chat-records';

import { contextText } from './context-text';

const KINDS = {
  DirectMessage: 'Direct message',
  Mention: 'Mention',
  Reply: 'Reply',
  ThreadMessage: 'Message in a thread',
  Reaction: 'Reaction',
};

/** One entry: where it happened, what it is about, and the message. The whole row is a button. */
@Component({
  selector: 'halvio-activity-item',
  imports: [
    AsyncPipe,
    EmojiComponent,
    IconComponent,
    MessageContentComponent,
    SearchItemHeaderComponent,
    TimeSincePipe,
  ],
  templateUrl: './activity-item.component.html',
  styleUrl: './activity-item.component.scss',
  host: { '[class.selected]': 'selected()', '[class.unread]': 'item().isUnread' },
})
export class ActivityItemComponent {
  readonly item = input.required<ActivityItem>();
  readonly selected = input(false);
  readonly open = output<ActivityItem>();

  private readonly chats = inject(HalvioDataState).channelMap;
  private readonly users = inject(UsersFacade).usersMap;
  private readonly customEmoji = inject(MessageEmoji).customEmojiMap;
  private readonly parts = inject(MessageParts);
  protected readonly icons = { Thread };

  private readonly isInThread = computed(() => this.item().chatType === ChatTypes.Thread);
  protected readonly locationChannelId = computed(() => {
    const { channelId, parentChannelId } = this.item();
    return (this.isInThread() && parentChannelId) || channelId;
  });
  private readonly location = computed(() => this.chats().get(this.locationChannelId()));
  protected readonly threadName = computed(() =>
    this.isInThread() ? this.chats().get(this.item().channelId)?.name : undefined,
  );
  protected readonly threadColor = computed(() => this.location()?.channelColor || undefined);

  protected readonly context = computed(() => contextText(this.item(), this.users()));
  protected readonly reactionEmojis = computed(() =>
    [...new Set(this.item().reaction?.emojis)].map((name) => ({
      name,
      custom: this.customEmoji().get(name.replaceAll(':', '')),
    })),
  );

  /** Only the text: files, cards and pictures have no room here and give their names instead. */
  protected readonly preview = computed((): ChatMessage => {
    const { message } = this.item();
    const texts = message.body.filter(({ type, text }) => type === MessageBlockType.Text && text?.trim());
    const name = texts.length ? '' : escapeMarkdownText(this.parts.textOf(message));
    // The heading of a message of the service's own comes from what it holds.
    const own = isSystemMessage(message) ? message.body : [];
    return {
      ...message,
      body: texts.length ? texts : [...own, { type: MessageBlockType.Text, text: name }],
      attachments: [],
    };
  });

  /** What a screen reader says in place of the row. */
  protected readonly label = computed(() => {
    const { type, message, isUnread } = this.item();
    const author = this.users().get(message.userId ?? '')?.displayName;
    const what = this.context() ?? KINDS[type];
    return [
      `${isUnread ? 'Unread. ' : ''}${what} in ${this.threadName() ?? this.location()?.name ?? 'a conversation'}`,
      `${author ? `${author}: ` : ''}${this.parts.textOf(message)}`,
    ].join('. ');
  });
}

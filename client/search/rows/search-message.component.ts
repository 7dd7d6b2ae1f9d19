import { Component, computed, effect, inject, input, untracked } from '@angular/core';

import { MessageContentComponent } from '@client/chat/conversation/message/content/message-content.component';
import { MessageParts } from '@client/chat/conversation/message/content/message-parts';
import { SearchItemHeaderComponent } from '@client/chat/icons/search-item-header.component';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { ShownMessage } from '@client/chat/store/shown-records';
import { DateUtils } from '@client/core/dates/date-utils';
import { TodayClock } from '@client/core/dates/today-clock';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { MessageBlockType } from '@common/protocol/chat-enums';

/** One message as a short row that leads to its place in the conversation. */
@Component({
  selector: 'halvio-search-message',
  imports: [MessageContentComponent, SearchItemHeaderComponent],
  template: `
    <button class="opener" [attr.aria-label]="label()" (click)="openMessage()"></button>
    <!-- Inert, since the label of the button says all of this. -->
    <div class="content" inert>
      <div class="place">
        <halvio-search-item-header [spaceId]="chat()?.spaceId" [channelId]="chat()?.id" />
        <time [attr.datetime]="message().createdDateTime">{{ day() }}</time>
      </div>
      <halvio-message-content
        standalone
        preventMultiLineBlocks
        [message]="shown()"
        [searchHighlights]="searchHighlights()"
      />
    </div>
  `,
  styleUrl: './search-message.component.scss',
})
export class SearchMessageComponent {
  readonly message = input.required<ShownMessage>();
  /** Terms to mark in the text. */
  readonly searchHighlights = input<readonly string[]>();

  private readonly data = inject(HalvioDataState);
  private readonly parts = inject(MessageParts);
  private readonly users = inject(UsersFacade).usersMap;
  private readonly today = inject(TodayClock).today;
  protected readonly chat = computed(() => this.data.channelMap().get(this.message().chatId));

  /** Only the text: files, cards and pictures of the message have no room here. */
  protected readonly shown = computed((): ShownMessage => {
    const message = this.message();
    return {
      ...message,
      body: message.body.filter(({ type }) => type === MessageBlockType.Text),
      attachments: [],
      vm: undefined,
    };
  });

  protected readonly day = computed(() =>
    DateUtils.formatMessageDividerDate(new Date(this.message().createdDateTime), this.today()),
  );

  /** What a screen reader says in place of the row. */
  protected readonly label = computed(() => {
    const author = this.users().get(this.message().userId ?? '')?.displayName;
    const text = this.parts.textOf(this.shown());
    return `Open message in ${this.chat()?.name ?? 'chat'}, ${this.day()}. ${author ? `${author}: ` : ''}${text}`;
  });

  constructor() {
    // Threads don't come with the lists of chats.
    effect(() => {
      const { chatId } = this.message();
      untracked(() => void this.data.loadChannel(chatId));
    });
  }

  protected openMessage(): void {
    const { id, chatId } = this.message();
    // A toast tells of a failure.
    void this.data.navigateToMessage(chatId, id).catch(() => undefined);
  }
}

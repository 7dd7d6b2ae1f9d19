import { Component, computed, inject, input } from '@angular/core';

import { MessageContentComponent } from '@client/chat/conversation/message/content/message-content.component';
import { SearchItemHeaderComponent } from '@client/chat/icons/search-item-header.component';
import { HalvioDataState } from '@client/chat/state/halvio-data-state';
import { DateUtils } from '@client/core/dates/date-utils';
import { MessageBlockType } from '@client/core/records/chat-enums';
import { ChatMessage } from '@client/core/records/chat-records';

/** One message as a short row that leads to its place in the conversation. */
@Component({
  selector: 'halvio-search-message',
  imports: [MessageContentComponent, SearchItemHeaderComponent],
  template: `
    <button
      class="opener"
      [attr.aria-label]="'Open message in ' + (chat()?.name ?? 'chat')"
      (click)="openMessage()"
    ></button>
    <div class="place">
      <halvio-search-item-header [spaceId]="chat()?.spaceId" [channelId]="chat()?.id" />
      <time [attr.datetime]="message().createdDateTime">{{ day() }}</time>
    </div>
    <halvio-message-content
      standalone
      [preventMultiLineBlocks]="!searchHighlights()"
      [message]="shown()"
      [searchHighlights]="searchHighlights()"
    />
  `,
  styleUrl: './search-message.component.scss',
})
export class SearchMessageComponent {
  readonly message = input.required<ChatMessage>();
  /** Terms to mark in the text. */
  readonly searchHighlights = input<readonly string[]>();

  private readonly data = inject(HalvioDataState);
  protected readonly chat = computed(() => this.data.channelMap().get(this.message().chatId));

  /** Only the text: files, cards and pictures of the message have no room here. */
  protected readonly shown = computed((): ChatMessage => {
    const message = this.message();
    return {
      ...message,
      body: message.body.filter(({ type }) => type === MessageBlockType.Text),
      attachments: [],
      vm: undefined,
    };
  });

  protected readonly day = computed(() =>
    DateUtils.formatMessageDividerDate(new Date(this.message().createdDateTime)),
  );

  protected openMessage(): void {
    const { id, chatId } = this.message();
    // A toast tells of a failure.
    void this.data.navigateToMessage(chatId, id).catch(() => undefined);
  }
}

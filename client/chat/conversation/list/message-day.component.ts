import { Component, OutputEmitterRef, Signal, computed, inject, input, viewChildren } from '@angular/core';

import { DateUtils } from '@client/core/dates/date-utils';
import { TodayClock } from '@client/core/dates/today-clock';
import { ChatMessage } from '@common/protocol/chat-records';

import { ReplyContext } from '../../screen-state/drafts/reply-context';
import { MessageComponent } from '../message/message.component';
import { UnreadPause } from './reading/unread-pause';
import { DrawnRows } from './rows/drawn-rows';
import { MessageDayGroup } from './rows/message-rows';

/** What all rows of a list have in common, and where their events go. */
export interface RowsSetting {
  readonly isThread: Signal<boolean>;
  readonly isCreatingThread: Signal<boolean>;
  readonly parentChannelId: Signal<string | undefined>;
  readonly editingMessageId: Signal<string | undefined>;
  readonly focusedMessageId: Signal<string | undefined>;
  readonly replyingToMessageId: Signal<string | undefined>;
  readonly sidepanelOpen: Signal<boolean>;
  readonly dmUserCount: Signal<number | undefined>;
  /** The message below the "New" line. */
  readonly firstNewId: Signal<string | undefined>;
  readonly drawn: Signal<DrawnRows>;

  readonly setReplyContext: OutputEmitterRef<ReplyContext>;
  readonly setEditingMessageId: OutputEmitterRef<string | undefined>;
  readonly messageContextMenuOpenChange: OutputEmitterRef<{ messageId: string; open: boolean }>;
  readonly dismissEphemeralMessage: OutputEmitterRef<ChatMessage>;
}

/** The messages of one day. */
@Component({
  selector: 'halvio-message-day',
  imports: [MessageComponent],
  templateUrl: './message-day.component.html',
  styleUrl: './message-day.component.scss',
  host: { '[style.min-height.px]': 'isPostponed() ? day().estimatedHeight : null' },
})
export class MessageDayComponent {
  readonly day = input.required<MessageDayGroup>();
  readonly list = input.required<RowsSetting>();
  /** True while only the room for the day's rows is there; they are drawn later. */
  readonly isPostponed = input(false);

  protected readonly pause = inject(UnreadPause);
  private readonly today = inject(TodayClock).today;
  private readonly drawn = viewChildren(MessageComponent);

  protected readonly divider = computed(() =>
    DateUtils.formatMessageDividerDate(this.day().date, this.today()),
  );

  /** The component of a message; nothing when its row isn't drawn. */
  messageOf(messageId: string): MessageComponent | undefined {
    return this.drawn().find(({ message }) => message().id === messageId);
  }
}

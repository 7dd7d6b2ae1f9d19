import { Component, computed, effect, inject, input, linkedSignal, output, untracked } from '@angular/core';

import { IconComponent, Thread } from '@client/ui-kit/icons';
import { ChatMessage } from '@common/protocol/chat-records';

import { ChannelContext } from '../../screen-state/conversation/channel-context';
import { ViewState } from '../../screen-state/conversation/view-state';
import { ReplyContext } from '../../screen-state/drafts/reply-context';
import { HalvioDataState } from '../../screen-state/halvio-data-state';
import { UnreadPause } from '../list/reading/unread-pause';
import { MessageComponent } from '../message/message.component';
import { ThreadNamerComponent } from './thread-namer.component';

/** The families of the preset colours, which have three each. The very first colour is neutral and not green. */
const FAMILIES = ['green', 'teal', 'blue', 'purple', 'yellow', 'red', 'orange', 'pink'];

export const colorFamily = (channelColor = 0): string =>
  (channelColor > 0 && FAMILIES[Math.floor(channelColor / 3)]) || 'neutral';

/**
 * What stands above the messages of a thread: the message that it was started on, and its name while it is being
 * created.
 */
@Component({
  selector: 'halvio-thread-welcome',
  imports: [IconComponent, MessageComponent, ThreadNamerComponent],
  template: `
    <header>
      <vyn-icon class="icon-callout x-large-callout {{ callout() }}" [icon]="icons.Thread" />
      @if (thread(); as thread) {
        <h2>{{ thread.name }}</h2>
      } @else if (parentMessage(); as message) {
        <halvio-thread-namer [parentMessage]="message" (updateThreadName)="updateThreadName.emit($event)" />
      }
    </header>
    @if (parentMessage(); as message) {
      <halvio-message
        isThreadMessage
        isParentChannelMessage
        disableFlash
        [class.is-being-replied-to]="message.id === replyingToMessageId()"
        [message]="message"
        [isCreatingThread]="isCreating()"
        [parentChannelId]="parentChatId()"
        [editing]="isEditing()"
        [canDelete]="!isCreating()"
        (reply)="setReplyContext.emit($event)"
        (markAsUnread)="pause.start(message.chatId)"
        (setEditState)="edit($event)"
      />
    }
  `,
  styles: `
    :host {
      display: block;
      margin-bottom: 12px;
    }

    /* All parts are as wide as the lines between days. */
    :host::after {
      content: '';
      display: block;
      margin: 12px var(--message-end) 0 20px;
      border-bottom: 1px solid var(--color-border-primary);
    }

    header {
      display: flex;
      flex-direction: column;
      align-items: flex-start;
      gap: 12px;
      padding: 24px var(--message-end) 12px 20px;
    }

    h2 {
      overflow-wrap: anywhere;
    }
  `,
})
export class ThreadWelcomeComponent {
  readonly replyingToMessageId = input<string>();
  readonly updateThreadName = output<string>();
  readonly setReplyContext = output<ReplyContext>();
  readonly editEnd = output();

  private readonly chats = inject(HalvioDataState);
  private readonly context = inject(ChannelContext);
  protected readonly pause = inject(UnreadPause);
  protected readonly icons = { Thread };
  protected readonly thread = inject(ViewState).currentThread;
  protected readonly isCreating = this.context.isCreatingThread;
  private readonly parentMessageId = computed(
    () => this.context.messageId() ?? this.thread()?.parentMessageId,
  );
  /** Ends when the view goes on to another thread, whose message must not get this one's text. */
  protected readonly isEditing = linkedSignal({ source: this.parentMessageId, computation: () => false });
  protected readonly parentChatId = computed(
    () => this.context.parentChannelId() ?? this.thread()?.parentChannelId,
  );
  private readonly knownMessage = computed(() =>
    this.chats.referencedMessageMap().get(this.parentMessageId() ?? ''),
  );
  /**
   * Keeps the message while the store reads it again after a lost connection; otherwise the name that
   * somebody is writing would be lost too.
   */
  protected readonly parentMessage = linkedSignal<
    { id: string | undefined; message: ChatMessage | undefined },
    ChatMessage | undefined
  >({
    source: () => ({ id: this.parentMessageId(), message: this.knownMessage() }),
    computation: ({ id, message }, before) =>
      message ?? (before?.source.id === id ? before?.value : undefined),
  });
  protected readonly callout = computed(() => {
    const parent = this.chats.channelMap().get(this.parentChatId() ?? '');
    return `icon-callout-${colorFamily(parent?.channelColor)}`;
  });

  constructor() {
    effect(() => {
      const [messageId, chatId] = [this.parentMessageId(), this.parentChatId()];
      if (!this.knownMessage() && messageId && chatId) {
        // A toast tells of a failure.
        untracked(() => void this.chats.loadReferenceMessage(messageId, chatId));
      }
    });
  }

  protected edit(messageId: string | undefined): void {
    this.isEditing.set(messageId !== undefined);
    if (messageId === undefined) {
      this.editEnd.emit();
    }
  }
}

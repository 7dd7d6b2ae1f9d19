import { Signal, computed, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { LoggerService } from '@client/core/logging/logger.service';
import { ChatMessage } from '@client/core/records/chat-records';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { VynEmojiService } from '@client/ui-kit/emoji/panel/vyn-emoji.service';

import { ChannelContext } from '../../../state/conversation/channel-context';
import { ViewState } from '../../../state/conversation/view-state';
import { HalvioDataState } from '../../../state/halvio-data-state';
import { QuickEmoji } from '../reactions/quick-reaction-emojis';
import { ReactionCommands } from '../reactions/reaction-commands';
import { copyText } from './copy-text';
import { DeleteMessageDialogComponent } from './delete-message-dialog.component';
import { MessagePlace, messageAbilities } from './message-abilities';

/** The row that a tool bar or a menu belongs to. */
export interface MessageRow {
  readonly element: HTMLElement;
  readonly message: Signal<ChatMessage>;
  readonly place: Signal<MessagePlace>;
  /** The chat that commands go to. */
  readonly chatId: Signal<string>;
  readonly parentChannelId: Signal<string | undefined>;
  /** Tells the list. */
  startReply(): void;
  startEditing(): void;
  announceUnread(): void;
}

/**
 * What the person can do with one message: behind its tool bar and its menu, and made for them when one of them
 * first shows. Toasts tell how commands end.
 */
export class MessageActions {
  private readonly chats = inject(HalvioDataState);
  private readonly view = inject(ViewState);
  private readonly context = inject(ChannelContext);
  private readonly auth = inject(AuthFacade);
  private readonly dialogs = inject(DialogService);
  private readonly emojiPanel = inject(VynEmojiService);
  private readonly reactions = inject(ReactionCommands);
  private readonly logger = inject(LoggerService);

  constructor(private readonly row: MessageRow) {}

  private readonly threadId = computed(() => {
    const id = this.row.message().childThreadId;
    return id && this.view.currentChannelThreadSummaryMap().has(id) ? id : undefined;
  });

  readonly abilities = computed(() =>
    messageAbilities(
      this.row.message(),
      this.row.place(),
      {
        canPost: this.view.canPostInCurrentChannelOrThread(),
        canPostInChannel: this.view.canPostInChannel(),
        canPostInThreads: this.view.canPostInThreads(),
        canReact: this.view.canUseReactionsInCurrentChannelOrThread(),
        canPin: this.view.canPinInCurrentChannelOrThread(),
      },
      { currentUserId: this.auth.currentUserId(), hasThread: this.threadId() !== undefined },
    ),
  );

  /** The parent of a thread in a direct message has an icon of its own for the way back. */
  readonly leadsToDirectChat = computed(
    () => this.chats.channelMap().get(this.row.parentChannelId() ?? '')?.type === 'Direct',
  );

  reply(): void {
    this.row.startReply();
  }

  edit(): void {
    this.row.startEditing();
  }

  openThread(): void {
    const { chatId, id } = this.row.message();
    const threadId = this.threadId();
    if (threadId) {
      this.context.openThread(threadId);
    } else {
      this.context.createThread(chatId, id);
    }
  }

  delete(): void {
    const data = { messageToDelete: this.row.message(), dangerButton: 'Delete', primaryButton: undefined };
    void this.dialogs.open(DeleteMessageDialogComponent, { data });
  }

  markAsUnread(): void {
    this.row.announceUnread();
    this.chats.markAsUnread(this.row.message().id, this.row.chatId()).catch(() => undefined);
  }

  togglePin(): void {
    const { id, pinnedByUserId } = this.row.message();
    const change = pinnedByUserId ? this.chats.unpinMessage : this.chats.pinMessage;
    change(this.row.chatId(), id).catch(() => undefined);
  }

  jump(): void {
    const { chatId, id } = this.row.message();
    if (chatId && id) {
      void this.chats.jumpToMessageInChat(chatId, id);
    } else {
      this.logger.warn('Message: Cannot jump to message - missing IDs');
    }
  }

  copyText(): void {
    void copyText(this.row.element);
  }

  react(emoji: QuickEmoji): void {
    void this.reactions.addQuick(this.row.chatId(), this.row.message(), emoji);
  }

  /** Beside its trigger, or at the window's edge. A rectangle stands in for a trigger that closes by then. */
  pickReaction(event: MouseEvent | undefined, besideTrigger: boolean, trigger?: DOMRect): void {
    const { id } = this.row.message();
    this.emojiPanel.showPanel(
      id,
      event,
      ({ colons }) => {
        void this.reactions.add(this.row.chatId(), this.row.message(), colons);
        this.emojiPanel.hideEmojiPanel();
      },
      besideTrigger,
      trigger,
    );
  }
}

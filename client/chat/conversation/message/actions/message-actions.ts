import { Signal, computed, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Feedback } from '@client/core/feedback/feedback';
import { Features } from '@client/core/features/features';
import { LoggerService } from '@client/core/logging/logger.service';
import { CommandEntry, shownCommands } from '@client/ui-kit/commands/command-entry';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { VynEmojiService } from '@client/ui-kit/emoji/panel/vyn-emoji.service';
import {
  ChannelMove,
  Delete_Outline,
  Edit_Outline,
  GoToDM_Outline,
  Icon,
  MessageUnread_Outline,
  Pin_Outline,
  Reply_Outline,
  Thread,
  Unpin_Outline,
} from '@client/ui-kit/icons';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatMessage } from '@common/protocol/chat-records';

import { ChannelContext } from '../../../screen-state/conversation/channel-context';
import { MessageJumps } from '../../../screen-state/conversation/message-jumps';
import { ViewState } from '../../../screen-state/conversation/view-state';
import { HalvioDataState } from '../../../screen-state/halvio-data-state';
import { HalvioFacade } from '../../../store/halvio-facade';
import { QuickEmoji } from '../reactions/quick-reaction-emojis';
import { ReactionCommands } from '../reactions/reaction-commands';
import { copyText } from './copy-text';
import { DeleteMessageDialogComponent } from './delete-message-dialog.component';
import { MessagePlace, messageAbilities } from './message-abilities';

/** An entry of the menu. What the chat itself brings is a button of the tool bar as well. */
export interface MessageCommand {
  readonly order: number;
  readonly name: string;
  readonly icon: Icon;
  /** Runs it from the keyboard, on the message or in its menu. */
  readonly letter?: string;
  /** Whether it opens the side panel. */
  readonly opensPanel?: boolean;
  readonly run: () => void;
}

declare module '@client/core/features/features' {
  interface Feature {
    readonly messageCommands?: readonly CommandEntry<MessageRow>[];
  }
}

/** The row that a tool bar or a menu belongs to. */
export interface MessageRow {
  readonly element: HTMLElement;
  readonly message: Signal<ChatMessage>;
  readonly place: Signal<MessagePlace>;
  /** The chat that commands go to. */
  readonly chatId: Signal<string>;
  readonly parentChannelId: Signal<string | undefined>;
  /** These tell the list what the person wants to do. */
  startReply(): void;
  startEditing(): void;
  announceUnread(): void;
}

/**
 * What the person can do with one message. Its tool bar and its menu share this; it is made when one of them
 * first shows. Toasts tell how commands end.
 */
export class MessageActions {
  private readonly chats = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly view = inject(ViewState);
  private readonly context = inject(ChannelContext);
  private readonly jumps = inject(MessageJumps);
  private readonly auth = inject(AuthFacade);
  private readonly dialogs = inject(DialogService);
  private readonly feedback = inject(Feedback);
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

  /** All commands but the reactions, which need a place for their panel. */
  readonly commands = computed((): readonly MessageCommand[] => {
    const can = this.abilities();
    return [
      can.reply && {
        order: 10,
        name: 'Reply',
        icon: Reply_Outline,
        letter: 'Y',
        run: () => this.row.startReply(),
      },
      can.thread && {
        order: 20,
        name: can.thread,
        icon: Thread,
        letter: 'T',
        opensPanel: true,
        run: () => this.openThread(),
      },
      can.edit && {
        order: 30,
        name: 'Edit',
        icon: Edit_Outline,
        letter: 'E',
        run: () => this.row.startEditing(),
      },
      can.delete && {
        order: 40,
        name: 'Delete',
        icon: Delete_Outline,
        letter: 'D',
        run: () => this.delete(),
      },
      {
        order: 50,
        name: 'Mark as Unread',
        icon: MessageUnread_Outline,
        letter: 'U',
        run: () => this.markAsUnread(),
      },
      can.pin && {
        order: 60,
        name: can.pin,
        icon: can.pin === 'Pin Message' ? Pin_Outline : Unpin_Outline,
        letter: 'P',
        run: () => this.togglePin(),
      },
      can.jump && {
        order: 70,
        name: 'Jump to Message',
        icon: this.leadsToDirectChat() ? GoToDM_Outline : ChannelMove,
        run: () => this.jump(),
      },
    ].filter((command) => typeof command === 'object');
  });

  private readonly ofFeatures = shownCommands(inject(Features).at('messageCommands'), () => this.row);
  readonly menuCommands = computed((): readonly MessageCommand[] =>
    [...this.commands(), ...this.ofFeatures()].sort((a, b) => a.order - b.order),
  );

  /** Whether letters run them: only in the list of the main view, and not on the message above a thread. */
  readonly takeLetters = computed(() => this.context.isPrimary && !this.row.place().isParentChannelMessage);

  private leadsToDirectChat(): boolean {
    return this.chats.channelMap().get(this.row.parentChannelId() ?? '')?.type === ChatTypes.Direct;
  }

  private openThread(): void {
    const { chatId, id } = this.row.message();
    const threadId = this.threadId();
    if (threadId) {
      void this.context.openThread(threadId);
    } else {
      this.context.createThread(chatId, id);
    }
  }

  private delete(): void {
    const data = { messageToDelete: this.row.message(), dangerButton: 'Delete', primaryButton: undefined };
    void this.dialogs.open(DeleteMessageDialogComponent, { data });
  }

  /** Asks without showing the message. That is for the keyboard, which acts on a message in sight. */
  confirmDeletion(): void {
    const { chatId, id } = this.row.message();
    void this.dialogs.confirm(
      {
        title: 'Delete Message',
        message: 'Are you sure you want to delete this message?',
        dangerButton: 'Delete',
      },
      () => void this.store.deleteMessage(chatId, id).catch(() => undefined),
    );
  }

  private markAsUnread(): void {
    this.row.announceUnread();
    this.store.markAsUnread(this.row.message().id, this.row.chatId()).catch(() => undefined);
  }

  private togglePin(): void {
    const { id, pinnedByUserId } = this.row.message();
    const change = pinnedByUserId ? this.store.unpinMessage : this.store.pinMessage;
    change(this.row.chatId(), id).catch(() => undefined);
  }

  private jump(): void {
    const { chatId, id } = this.row.message();
    if (chatId && id) {
      void this.jumps.jump(this.context, { chatId, messageId: id });
    } else {
      this.logger.warn('Message: Cannot jump to message - missing IDs');
    }
  }

  copyText(): void {
    copyText(this.row.element).catch((error: unknown) => {
      this.logger.error('Message: Failed to copy the text', error);
      this.feedback.showError('Failed to copy text');
    });
  }

  react(emoji: QuickEmoji): void {
    void this.reactions.addQuick(this.row.chatId(), this.row.message(), emoji);
  }

  /**
   * Opens the emoji panel beside its trigger, or at the window's edge. `trigger` is for a button that is gone
   * by then.
   */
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

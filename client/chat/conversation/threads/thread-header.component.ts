import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, booleanAttribute, computed, effect, inject, input, untracked } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Features } from '@client/core/features/features';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { shownCommands } from '@client/ui-kit/commands/command-entry';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import {
  Archive_Outline,
  ChannelMove,
  Chevron_Left,
  Close_Large,
  DropdownArrow,
  Edit_Outline,
  GoToDM_Outline,
  IconComponent,
} from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { ChatTypes, InternalChatMemberRole } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

import { ChannelContext } from '../../screen-state/conversation/channel-context';
import { MessageJumps } from '../../screen-state/conversation/message-jumps';
import { ViewState } from '../../screen-state/conversation/view-state';
import { HalvioDataState } from '../../screen-state/halvio-data-state';
import { HalvioFacade } from '../../store/halvio-facade';
import '../conversation-commands';
import { RenameThreadComponent } from './rename-thread.component';

/** What stands above a thread, or the start of one: the way back, its name with its menu, and the way out. */
@Component({
  selector: 'halvio-thread-header',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    CdkMenu,
    CdkMenuItem,
    CdkMenuTrigger,
    IconComponent,
    ListItemComponent,
    MatTooltip,
    TooltipIfClippedDirective,
  ],
  templateUrl: './thread-header.component.html',
  styleUrl: './thread-header.component.scss',
})
export class ThreadHeaderComponent {
  readonly isCreatingThread = input(false, { transform: booleanAttribute });

  protected readonly context = inject(ChannelContext);
  protected readonly jumps = inject(MessageJumps);
  private readonly chats = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly dialogs = inject(DialogService);
  private readonly userId = inject(AuthFacade).currentUserId;
  private readonly view = inject(ViewState);

  protected readonly icons = {
    Archive_Outline,
    ChannelMove,
    Chevron_Left,
    Close_Large,
    DropdownArrow,
    Edit_Outline,
    GoToDM_Outline,
  };
  protected readonly thread = this.view.currentThread;
  /** Read only by the menu, which is shown only for an existing thread. */
  protected readonly commands = shownCommands(
    inject(Features).at('threadCommands'),
    () => this.thread() as InternalChat,
  );
  /** The message that the thread was started on, unless it is deleted. */
  protected readonly source = computed(() => {
    const { parentChannelId: chatId, parentMessageId: messageId } = this.thread() ?? {};
    const chat = this.chats.channelMap().get(chatId ?? '');
    const isDeleted = this.chats.referencedMessageMap().get(messageId ?? '')?.body[0]?.isDeleted;
    return chat && messageId && !isDeleted
      ? { chatId: chat.id, messageId, isDirect: chat.type === ChatTypes.Direct }
      : undefined;
  });
  private readonly role = computed(
    () => this.thread()?.memberships?.find(({ user }) => user.id === this.userId())?.role,
  );
  protected readonly canArchive = computed(
    () => this.view.isCurrentThreadCreator() || this.role() === InternalChatMemberRole.Owner,
  );
  protected readonly canEdit = computed(
    () => this.canArchive() || this.role() === InternalChatMemberRole.Administrator,
  );

  constructor() {
    effect(() => {
      const { messageId, chatId } = this.source() ?? {};
      if (messageId && chatId) {
        untracked(() => void this.chats.loadReferenceMessage(messageId, chatId));
      }
    });
  }

  protected rename(): void {
    const { id: threadId, name } = this.thread() ?? {};
    void this.dialogs.open(RenameThreadComponent, { data: { threadId, name } });
  }

  protected archive(): void {
    const thread = this.thread();
    if (!thread) {
      return;
    }
    void this.dialogs.confirm(
      {
        title: `Archive ${thread.name}`,
        message: `Archiving a thread removes access to all of its messages for all users. Are you sure you would like to archive ${thread.name}?`,
        dangerButton: 'Archive',
      },
      // A toast tells of a failure.
      () => void this.store.archiveChat(thread).catch(() => undefined),
    );
  }
}

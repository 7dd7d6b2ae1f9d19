/*
 * Offers what can be done with one chat of the list: mark it as read, hide or leave it, choose its
 * notifications, or move it to another section. Most of what it shows is computed from the chat,
 * the data state and the `SpaceSections` passed in, so it follows changes while open. Actions go
 * to the store, the data state, the sections or a dialog, while hiding is left to the parent
 * through `hideChat`. The notification settings are requested when the menu opens and again before
 * a change is sent.
 */
import { CdkMenu, CdkMenuItem, CdkMenuItemRadio, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, OnInit, computed, inject, input, output } from '@angular/core';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { Features } from '@client/core/features/features';
import { Senders } from '@client/core/http/senders';
import { shownCommands } from '@client/ui-kit/commands/command-entry';
import {
  ChannelMove,
  DirectMessage_Outline,
  Hide_Outline,
  Leave_Outline,
  Notification_Outline,
  Plus,
} from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { MenuAimDirective } from '@client/ui-kit/menu/menu-aim.directive';
import { SubmenuTriggerDirective } from '@client/ui-kit/menu/submenu-trigger.directive';
import { ChatTypes, NotificationSetting } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

import { ShellDialogs } from '../../dialogs/shell-dialogs';
import '../../shell-places';
import { canHide } from '../conversation-rows';
import { notificationChoices, notificationKeyOf } from './notification-choices';
import { SpaceSections } from '../section/space-sections';

/** The menu of a chat in the list. */
@Component({
  selector: 'halvio-conversation-menu',
  imports: [
    CdkMenu,
    CdkMenuItem,
    CdkMenuItemRadio,
    CdkMenuTrigger,
    ListItemComponent,
    MenuAimDirective,
    SubmenuTriggerDirective,
  ],
  templateUrl: './conversation-menu.component.html',
})
export class ConversationMenuComponent implements OnInit {
  readonly chat = input.required<InternalChat>();
  readonly sections = input.required<SpaceSections>();
  readonly hideChat = output<InternalChat>();

  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly dialogs = inject(ShellDialogs);
  private readonly senders = inject(Senders);
  /**
   * The chat is passed as a function because a required input can't be read yet while the fields
   * are set up.
   */
  protected readonly commands = shownCommands(inject(Features).at('chatCommands'), () => this.chat());
  protected readonly icons = {
    ChannelMove,
    DirectMessage_Outline,
    Hide_Outline,
    Leave_Outline,
    Notification_Outline,
    Plus,
  };

  protected readonly isDirect = computed(() => this.chat().type === ChatTypes.Direct);
  /** Whether anything is unread, threads included, even muted ones. */
  protected readonly hasUnreads = computed(() => {
    const { id } = this.chat();
    // Threads are found by their parent, so a channel that is itself read still counts as unread
    // when one of its threads has a new message.
    return [...this.data.unreadsMap().values()].some(
      (read) =>
        (read.id === id || read.parentChannelId === id) &&
        (read.unreadMessageCount > 0 || read.unreadMentionCount > 0),
    );
  });
  protected readonly canLeave = computed(() => !this.isDirect() && !this.chat().isMandatory);
  /**
   * The same rule as in the rows of the list, so menu and row can't disagree.
   */
  protected readonly canHide = computed(() =>
    canHide(this.chat(), { zibChats: this.data.zibDMChannelMap() }),
  );

  private readonly settings = computed(() => this.data.channelNotificationSettings(this.chat().id));
  protected readonly notifications = computed(() => notificationKeyOf(this.settings()?.notificationSetting));
  protected readonly choices = computed(() =>
    notificationChoices(this.isDirect(), this.data.globalNotificationSettings()?.notificationSetting),
  );

  /**
   * Goes by the rows that the list shows. It is undefined if no section shows the chat, and `move`
   * then does nothing.
   */
  private readonly section = computed(
    () =>
      this.sections()
        .list()
        .find(({ rows }) => rows.some(({ id }) => id === this.chat().id))?.section,
  );
  /**
   * The section that the chat is in is left out, and `canEnter` has the say about the rest.
   */
  protected readonly targets = computed(() =>
    this.sections()
      .list()
      .map(({ section }) => section)
      .filter(({ id }) => id !== this.section()?.id && this.sections().canEnter(this.chat().id, id)),
  );

  ngOnInit(): void {
    // Waits for `ngOnInit`, since `chat` has no value in the constructor.
    void this.store.getChannelNotificationSettings(this.chat().id);
  }

  // Failures below are reported by toasts.

  protected markAsRead(): void {
    this.store.markChannelAsRead(this.chat().id).catch(() => undefined);
  }

  protected leave(): void {
    void this.data.leaveChannel(this.chat().id);
  }

  protected async notify(notificationSetting: NotificationSetting | undefined): Promise<void> {
    const { id: internalChatId } = this.chat();
    // Called before the wait and used after it, so the update goes out under the sender of the
    // moment of the choice. The chat's id is read early for the same reason: the input may change
    // in between.
    const asSender = this.senders.fixed();
    await this.store.getChannelNotificationSettings(internalChatId);
    // Read after the load, so the present `isSoundMuted` goes back with the new level instead of
    // being reset; a missing one counts as false. Without a `userId` nothing is sent.
    const { userId, isSoundMuted = false } = this.settings();
    if (userId) {
      const settings = { internalChatId, userId, isSoundMuted, notificationSetting };
      asSender(() => this.store.updateChannelNotifications(settings)).catch(() => undefined);
    }
  }

  protected move(sectionId: string): void {
    const from = this.section();
    if (from) {
      this.sections().move(this.chat().id, from.id, sectionId);
    }
  }

  protected createSection(): void {
    this.dialogs.nameSection({
      type: this.sections().kind(),
      existingSections: this.sections().all(),
      // `move` looks up the chat's section when this runs, so a move made while the dialog was
      // open is respected.
      onCreated: (sectionId) => this.move(sectionId),
    });
  }
}

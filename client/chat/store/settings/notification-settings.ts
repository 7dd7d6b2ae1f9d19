import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { NotificationSettingsApi } from '@client/core/api/chat/notification-settings-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { LoadStatus, Loader } from '@client/core/facade/loader';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { ServerEventHandlers } from '@client/core/socket/server-events';
import { withMarked } from '@client/core/utils/marked-ids';
import { NotificationSetting } from '@common/protocol/chat-enums';
import { ChannelNotificationSettings, GlobalNotificationSettings } from '@common/protocol/chat-records';

import { ChatStore } from '../chat-store';
import { StoreCommands } from '../store-commands';

/** What the person wants to be notified of: everywhere, and in single chats that go their own way. */
export class NotificationSettings {
  private readonly api = inject(NotificationSettingsApi);
  private readonly auth = inject(AuthFacade);
  private readonly commands: StoreCommands;
  private readonly global: Loader<''>;
  private readonly ofChats: Loader<string>;
  private lastSave: Promise<unknown> = Promise.resolve();

  constructor(private readonly store: ChatStore) {
    this.commands = new StoreCommands(store);
    this.global = store.loader({
      read: () => this.api.getGlobalNotificationSettings(),
      held: () => store.state.globalNotificationSettings(),
      write: (settings) => this.setGlobal(settings),
      failure: 'There was an error getting global notification settings.',
    });
    this.ofChats = store.loader({
      read: ([chatId = '']) => this.readForChat(chatId),
      held: (chatId) => {
        const settings = store.channelState(chatId)().channelNotificationsSettings;
        return settings.internalChatId ? settings : undefined;
      },
      write: (settings) => this.setForChat(settings),
      failure: 'There was an error getting channel notification settings.',
      mostKeys: 1,
    });
  }

  readonly socketHandlers: ServerEventHandlers = {
    GlobalNotificationSettingUpdated: ({ type: _event, ...settings }) => this.setGlobal(settings),
    ChatNotificationSettingUpdated: ({ userId, isSoundMuted, internalChatId, notificationSetting }) =>
      this.setForChat({ userId, isSoundMuted, internalChatId, notificationSetting }),
    ChatNotificationSettingsRemoved: () => this.forgetOverrides(),
    DoNotDisturbStarted: ({ userId }) => this.onSnoozeChanged(userId),
    DoNotDisturbEnded: ({ userId }) => this.onSnoozeChanged(userId),
  };

  /**
   * Reads the settings of a chat anew each time: updates replace the whole record, so an outdated one would undo other
   * changes.
   */
  readonly getChannelNotificationSettings = (chatId: string): Promise<void> =>
    this.ofChats.refreshOrJoin(chatId);

  readonly channelNotificationsStatus = (chatId: string): LoadStatus => this.ofChats.status(chatId);

  readonly updateChannelNotifications = async (settings: ChannelNotificationSettings): Promise<void> => {
    await this.commands.run({
      send: () => this.api.updateNotificationSettingsForChannel(settings),
      success: 'Successfully updated channel notifications.',
      failure: 'There was an error updating channel notifications.',
      done: () => this.setForChat(settings),
    });
  };

  readonly removeChannelNotificationOverrides = async (): Promise<void> => {
    patchState(this.store.state, { isRemovingChannelNotificationOverrides: true });
    await this.commands.works({
      send: () => this.api.removeAllChannelNotificationOverrides(),
      success: 'Channel notification overrides were removed successfully.',
      failure: 'There was an error removing channel notification overrides.',
      done: () => this.forgetOverrides(),
    });
    patchState(this.store.state, { isRemovingChannelNotificationOverrides: false });
  };

  readonly loadGlobalNotificationSettings = (): Promise<void> => this.global.load();

  readonly globalNotificationsStatus = (): LoadStatus => this.global.firstStatus();

  /** The service takes the settings as a whole, so the changes are sent together with the newest of the others. */
  readonly updateGlobalNotificationSettings = (changes: GlobalNotificationSettings): Promise<void> => {
    const belongs = this.store.generation.ofCommand();
    const save = this.lastSave.then(async () => {
      if (belongs()) {
        await this.saveGlobal(changes);
      }
    });
    this.lastSave = save.catch(() => undefined);
    return save;
  };

  private async saveGlobal(changes: GlobalNotificationSettings): Promise<void> {
    const newest = this.store.state.globalNotificationSettings();
    const { isSoundMuted, notificationSetting, notificationHours } = newest;
    await this.commands.run({
      send: () =>
        this.api.updateGlobalNotificationSettings({
          isSoundMuted,
          notificationSetting,
          notificationHours,
          ...changes,
        }),
      success: 'Successfully updated notification settings.',
      failure: 'There was an error saving your notification settings. Please try again.',
      done: () => {
        // An event may have brought newer settings before the answer.
        if (this.store.state.globalNotificationSettings() === newest) {
          this.setGlobal({ ...newest, ...changes });
        }
      },
    });
  }

  /** Only sends the request; the snooze begins with an event. */
  readonly snoozeGlobalNotifications = async (minutes: number): Promise<void> => {
    await this.commands.run({
      send: () => this.api.snoozeGlobalNotifications(minutes),
      failure: 'There was an error snoozing global notifications.',
    });
  };

  readonly resumeGlobalNotifications = async (): Promise<void> => {
    await this.commands.run({
      send: () => this.api.resumeGlobalNotifications(),
      failure: 'There was an error resuming global notifications.',
    });
    await this.global.refresh();
  };

  private setGlobal(settings: GlobalNotificationSettings): void {
    patchState(this.store.state, { globalNotificationSettings: settings });
  }

  private setForChat(settings: ChannelNotificationSettings): void {
    const { internalChatId, notificationSetting } = settings;
    const isMuted = notificationSetting === NotificationSetting.NoMessages;
    this.store.changeMutes((held) => withMarked(held, [internalChatId], isMuted));
    if (this.store.chat(internalChatId)) {
      this.store.patchChannelState(internalChatId, () => ({ channelNotificationsSettings: settings }));
    }
  }

  private forgetOverrides(): void {
    for (const chatId of this.store.knownChatIds) {
      this.store.patchChannelState(chatId, () => ({ channelNotificationsSettings: {} }));
    }
    this.store.changeMutes(() => new Set());
  }

  private onSnoozeChanged(userId: string): void {
    if (userId === this.auth.currentUserId()) {
      void this.global.refresh();
    }
  }

  /** Somebody who never chose anything for the chat has no settings there, and the service answers 404. */
  private async readForChat(internalChatId: string): Promise<ChannelNotificationSettings> {
    try {
      return await this.api.getNotificationSettingsForChannel(internalChatId);
    } catch (error) {
      if (isHttpErrorResponse(error) && error.status === 404) {
        return { userId: this.auth.currentUserId() ?? '', internalChatId, isSoundMuted: false };
      }
      throw error;
    }
  }
}

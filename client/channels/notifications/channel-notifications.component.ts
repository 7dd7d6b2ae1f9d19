import { Component, computed, effect, inject, input, linkedSignal, untracked } from '@angular/core';
import { FormsModule } from '@angular/forms';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { Autosave } from '@client/core/forms/autosave';
import { ChoiceListComponent } from '@client/ui-kit/choice-list/choice-list.component';
import { SwitchComponent } from '@client/ui-kit/field/switch.component';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { ChatTypes, NotificationSetting } from '@common/protocol/chat-enums';
import { ChannelNotificationSettings, InternalChat } from '@common/protocol/chat-records';

import { choosableLevel, levelWord } from './notification-levels';

interface Choices {
  readonly isSoundMuted: boolean;
  /** Null while the conversation follows the global settings. */
  readonly notificationSetting: NotificationSetting | null;
}

const choicesOf = (settings: Partial<ChannelNotificationSettings>): Choices => ({
  isSoundMuted: settings.isSoundMuted ?? false,
  notificationSetting: settings.notificationSetting ?? null,
});

/** The page on which people set their own notifications of one conversation. */
@Component({
  selector: 'halvio-channel-notifications',
  imports: [ChoiceListComponent, FormsModule, LoadStateComponent, SwitchComponent],
  templateUrl: './channel-notifications.component.html',
  styleUrl: './channel-notifications.component.scss',
})
export class ChannelNotificationsComponent {
  /** A channel, direct message or thread. */
  readonly channel = input.required<InternalChat>();

  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);

  private readonly chatId = computed(() => this.channel().id);
  private readonly parentId = computed(() => this.channel().parentChannelId ?? '');
  private readonly parent = computed(() => this.data.channelMap().get(this.parentId()));
  private readonly settings = computed(() => this.data.channelNotificationSettings(this.chatId()));
  protected readonly isLoaded = computed(() => this.settings().internalChatId !== undefined);
  protected readonly hasFailed = computed(
    () => this.store.channelNotificationsStatus(this.chatId()) === 'failed',
  );

  private readonly saved = new Autosave<Choices>({
    blank: choicesOf({}),
    stored: () => (this.isLoaded() ? choicesOf(this.settings()) : undefined),
    // The service replaces the whole record, which nobody else can change.
    save: (_changes, choices) => {
      const { internalChatId = '', userId = '' } = this.settings();
      return this.store.updateChannelNotifications({ internalChatId, userId, ...choices });
    },
    pause: () => 0,
  });
  protected readonly chosen = this.saved.values.asReadonly();
  /** The levels can be chosen only after the service has stored the first one. */
  protected readonly hasOverride = computed(() => Boolean(this.settings().notificationSetting));
  /** The selected level. While the override is off it is the last one that was selected. */
  protected readonly level = linkedSignal<NotificationSetting | null, NotificationSetting>({
    source: () => this.chosen().notificationSetting,
    computation: (level, former) => (level || !former ? choosableLevel(level) : former.value),
  });

  protected readonly kind = computed(() => (this.channel().type === ChatTypes.Thread ? 'thread' : 'channel'));
  protected readonly levels = computed(() => {
    const levels: readonly NotificationSetting[] =
      this.channel().type === ChatTypes.Direct
        ? ['AllMessages', 'NoMessages']
        : ['AllMessages', 'JustMentions', 'NoMessages'];
    return levels.map((value) => ({ value, label: levelWord(value) }));
  });
  protected readonly description = computed(() => {
    const parent = this.parent();
    const parentLevel = parent && this.data.channelNotificationSettings(parent.id).notificationSetting;
    return parentLevel
      ? `${parent.name} channel notification settings is set to "${levelWord(parentLevel)}"`
      : `Current global notification setting is set to "${levelWord(this.data.globalNotificationSettings()?.notificationSetting)}"`;
  });

  constructor() {
    effect(() => {
      this.parentId();
      untracked(() => this.loadParent());
    });
    effect(() => {
      // The settings also disappear from the store when the person removes all overrides at once.
      if (!this.isLoaded()) {
        untracked(() => this.load());
      }
    });
  }

  protected load(): void {
    void this.store.getChannelNotificationSettings(this.chatId());
    this.loadParent();
  }

  private loadParent(): void {
    if (this.parentId()) {
      void this.store.getChannelNotificationSettings(this.parentId());
    }
  }

  protected change(choices: Partial<Choices>): void {
    this.saved.values.update((values) => ({ ...values, ...choices }));
  }
}

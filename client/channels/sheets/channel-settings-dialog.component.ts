import { Component, computed, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { ChannelDetailsComponent } from '@client/chat/channel-details/channel-details.component';
import { ChannelIconComponent } from '@client/chat/icons/channel-icon.component';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { isChannel } from '@client/core/api/chat/chat-paths';

import { ChannelMemberSettingsComponent } from '../members/channel-member-settings.component';
import { ChannelNotificationsComponent } from '../notifications/channel-notifications.component';
import { ChannelSettingsComponent } from '../permissions/channel-settings.component';
import { SettingsPage, SettingsSheetComponent } from './settings-sheet.component';

const NOTIFICATIONS: SettingsPage = {
  alias: 'notifications',
  label: 'Notifications',
  component: ChannelNotificationsComponent,
  isForm: true,
};

const CHANNEL_PAGES: readonly SettingsPage[] = [
  { alias: 'details', label: 'Details', component: ChannelDetailsComponent, isForm: true },
  NOTIFICATIONS,
  { alias: 'settings', label: 'Settings', component: ChannelSettingsComponent, isForm: true },
  { alias: 'members', label: 'Members', component: ChannelMemberSettingsComponent },
];

/** Direct messages and threads have nothing else to set. */
const OTHER_PAGES: readonly SettingsPage[] = [NOTIFICATIONS];

export interface ChannelSettingsDialogData {
  /** The id of a channel, direct message or thread. */
  readonly channelId: string;
}

/** The settings of a channel, direct message or thread. */
@Component({
  selector: 'halvio-channel-settings-dialog',
  imports: [ChannelIconComponent, SettingsSheetComponent],
  template: `
    <ng-template #icon><halvio-channel-icon includeCallout [channel]="channel()" /></ng-template>
    <halvio-settings-sheet [name]="channel()?.name" [icon]="icon" [pages]="pages()" [subject]="subject()" />
  `,
  styles: ':host { display: contents }',
})
export class ChannelSettingsDialogComponent {
  private readonly data = inject(HalvioDataState);
  private readonly channelId = inject<ChannelSettingsDialogData>(MAT_DIALOG_DATA).channelId;

  protected readonly channel = computed(() => this.data.channelMap().get(this.channelId));
  protected readonly subject = computed(() => {
    const channel = this.channel();
    return channel && { channel };
  });
  protected readonly pages = computed(() => {
    const channel = this.channel();
    return channel && isChannel(channel) ? CHANNEL_PAGES : OTHER_PAGES;
  });

  constructor() {
    this.data.registerChannelDialog(this.channelId, inject<MatDialogRef<unknown>>(MatDialogRef));
    void this.data.loadChannel(this.channelId);
  }
}

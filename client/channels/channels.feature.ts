import { inject } from '@angular/core';

import '@client/chat/conversation/conversation-commands';
import { isMember } from '@client/chat/screen-state/conversation/is-member';
import { isChannel } from '@client/core/api/chat/chat-paths';
import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';
import { Notification_Outline, Settings_Outline } from '@client/ui-kit/icons';
import '@client/shell/shell-places';
import { InternalChat } from '@common/protocol/chat-records';

function openChannelSettings({ id: channelId }: InternalChat): void {
  inject(LoadedDialogs).open(
    () =>
      importAgain(() => import('./sheets/channel-settings-dialog.component')).then(
        (m) => m.ChannelSettingsDialogComponent,
      ),
    (sheet, dialogs) => dialogs.openBAM(sheet, { channelId }),
  );
}

function openSpaceSettings(spaceId: string): void {
  inject(LoadedDialogs).open(
    () =>
      importAgain(() => import('./sheets/space-settings-dialog.component')).then(
        (m) => m.SpaceSettingsDialogComponent,
      ),
    (sheet, dialogs) => dialogs.openBAM(sheet, { spaceId }),
  );
}

/** The settings of channels, other conversations and spaces. */
export const channels: Feature = {
  conversationCommands: [
    { order: 10, name: 'Settings', icon: Settings_Outline, isShown: isMember, run: openChannelSettings },
  ],
  threadCommands: [
    { order: 10, name: 'Notifications', icon: Notification_Outline, run: openChannelSettings },
  ],
  chatCommands: [
    {
      order: 10,
      name: 'Open Channel Details',
      icon: Settings_Outline,
      isShown: isChannel,
      run: openChannelSettings,
    },
  ],
  spaceCommands: [
    {
      order: 10,
      name: 'Settings',
      icon: Settings_Outline,
      run: ({ id = '' }) => openSpaceSettings(id),
    },
  ],
};

import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ChatTypes, InternalChatMemberRole } from '@client/core/records/chat-enums';
import { GroupReference } from '@client/core/records/chat-records';
import { UserGroupUtils } from '@client/orgs/groups/user-group-utils';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';

import { HalvioFacade } from '../../store/halvio-facade';
import { isLive, membershipOf } from '../../store/members/members';

/** Leaving a channel: first the reasons why somebody can't, then the question. */
export class Leaving {
  private readonly store = inject(HalvioFacade);
  private readonly auth = inject(AuthFacade);
  private readonly dialogs = inject(DialogService);

  /**
   * The user groups through which the person is in the channel; they can't leave it as long as there are any.
   */
  readonly channelLeaveBlockingGroups = (chatId: string): readonly GroupReference[] =>
    membershipOf(this.store.channelMap().get(chatId)?.memberships, this.auth.currentUserId())
      ?.viaUserGroups ?? [];

  readonly leaveChannel = async (chatId: string): Promise<void> => {
    const chat = this.store.channelMap().get(chatId);
    const userId = this.auth.currentUserId();
    if (!chat || !userId) {
      return;
    }
    const { memberships = [], name, type } = chat;
    const groups = this.channelLeaveBlockingGroups(chatId);
    const isOwner = ({ role }: { role: string }) => role === InternalChatMemberRole.Owner;
    const own = membershipOf(memberships, userId);
    const hasOtherOwner = memberships.some((one) => one.user.id !== userId && isOwner(one) && isLive(one));
    if (groups.length > 0) {
      const names = groups.map((group) => group.name);
      this.dialogs.alert(UserGroupUtils.leaveBlockedByGroupsMessage(names), 'Cannot leave channel', 'Okay');
    } else if (own && isOwner(own) && !hasOtherOwner) {
      const message = 'Another owner must be assigned before you can leave this channel.';
      this.dialogs.alert(message, 'Assign another owner', 'Okay');
    } else if (memberships.length === 1) {
      const message = 'You cannot remove the last member of a channel';
      this.dialogs.alert(message, 'Cannot remove last member', 'Okay');
    } else {
      const message =
        type === ChatTypes.Private
          ? 'Leaving a private channel means you will lose visibility of all its messages. In order to rejoin the channel in the future, you will need to be invited.'
          : `Are you sure you want to leave ${name}? You can always rejoin this public channel by browsing channels.`;
      await this.dialogs.confirm(
        { title: `Leave ${name}`, message, dangerButton: 'Leave', primaryButton: undefined },
        // The toast tells of a failure.
        () => void this.store.leaveChannel(chatId).catch(() => undefined),
      );
    }
  };
}

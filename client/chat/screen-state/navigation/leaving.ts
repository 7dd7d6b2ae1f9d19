import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { UserGroupUtils } from '@client/orgs/groups/user-group-utils';
import { hasJoined } from '@client/orgs/users/org-user';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatMembership, SpaceMembership } from '@common/protocol/chat-records';

import { HalvioFacade } from '../../store/halvio-facade';
import { isLive, membershipOf } from '../../store/members/members';

type Membership = ChatMembership | SpaceMembership;

interface Obstacle {
  readonly title: string;
  readonly message: string;
}

/** The reason why somebody can't leave a channel or space at the moment. */
export function leavingObstacle(
  place: 'channel' | 'space',
  memberships: readonly Membership[],
  userId: string,
): Obstacle | undefined {
  const own = membershipOf(memberships, userId);
  const others = memberships.filter((one) => isLive(one) && one.user.id !== userId && hasJoined(one.user));
  const groups = own?.viaUserGroups ?? [];
  const isOwner = ({ role }: Membership) => role === 'Owner';
  if (groups.length > 0) {
    return {
      title: `Cannot leave ${place}`,
      message: UserGroupUtils.leaveBlockedByGroupsMessage(groups.map(({ name }) => name)),
    };
  }
  if (own && isOwner(own) && !others.some(isOwner)) {
    return {
      title: 'Assign another owner',
      message: `Another owner must be assigned before you can leave this ${place}.`,
    };
  }
  return others.length === 0
    ? { title: 'Cannot remove last member', message: `You cannot remove the last member of a ${place}` }
    : undefined;
}

/** Leaves channels and spaces: shows why it isn't possible, or asks for confirmation. */
export class Leaving {
  private readonly store = inject(HalvioFacade);
  private readonly auth = inject(AuthFacade);
  private readonly dialogs = inject(DialogService);

  readonly leaveChannel = async (chatId: string): Promise<void> => {
    const chat = this.store.channelMap().get(chatId);
    if (chat && this.canLeave('channel', chat)) {
      const message =
        chat.type === ChatTypes.Private
          ? 'Leaving a private channel means you will lose visibility of all its messages. In order to rejoin the channel in the future, you will need to be invited.'
          : `Are you sure you want to leave ${chat.name}? You can always rejoin this public channel by browsing channels.`;
      await this.confirm(chat.name, message, () => this.store.leaveChannel(chatId));
    }
  };

  readonly leaveSpace = async (spaceId: string): Promise<void> => {
    const space = this.store.spaceMap().get(spaceId);
    const user = membershipOf(space?.memberships, this.auth.currentUserId())?.user;
    if (space && user && this.canLeave('space', space)) {
      const message =
        'Leaving a space means you will lose visibility of all its channels. In order to rejoin the space in the future, you will need to be invited.';
      await this.confirm(space.name, message, () => this.store.removeSpaceMember(spaceId, user));
    }
  };

  /** Tells the person when they can't. */
  private canLeave(
    place: 'channel' | 'space',
    { memberships = [] }: { readonly memberships?: readonly Membership[] },
  ): boolean {
    const obstacle = leavingObstacle(place, memberships, this.auth.currentUserId() ?? '');
    if (obstacle) {
      this.dialogs.alert(obstacle.message, obstacle.title, 'Okay');
    }
    return !obstacle;
  }

  private async confirm(name: string, message: string, leave: () => Promise<void>): Promise<void> {
    await this.dialogs.confirm(
      { title: `Leave ${name}`, message, dangerButton: 'Leave', primaryButton: undefined },
      // The store reports a failure with a toast.
      () => void leave().catch(() => undefined),
    );
  }
}

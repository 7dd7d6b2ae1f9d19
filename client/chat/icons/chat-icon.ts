import { Channel, ChannelMuted, ChannelPrivate, Icon, Thread } from '@client/ui-kit/icons';
import { ChatTypes } from '@common/protocol/chat-enums';

import { isLive } from '../store/members/members';
import { ShownChat } from '../store/shown-records';

/** The symbol of a channel or thread. */
export function chatIconOf(
  { type, isMuted }: Pick<ShownChat, 'type' | 'isMuted'>,
  showsMuted: boolean,
): Icon {
  if (type !== ChatTypes.Public && type !== ChatTypes.Private) {
    return Thread;
  }
  if (isMuted && showsMuted) {
    return ChannelMuted;
  }
  return type === ChatTypes.Public ? Channel : ChannelPrivate;
}

/** How many others are in a direct message between several people; 0 between two. */
export function groupSizeOf({ memberships = [] }: Pick<ShownChat, 'memberships'>): number {
  const count = memberships.filter(isLive).length;
  return count > 2 ? count - 1 : 0;
}

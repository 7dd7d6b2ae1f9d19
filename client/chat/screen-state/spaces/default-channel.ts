import { ChatStatus, ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

import { ViewSpace } from '../chat-section-utils';

/**
 * The chat that somebody starts with: the one that was open last, else the first chat of their first space.
 */
export function defaultChannel(
  spaces: readonly ViewSpace[],
  lastChannel: InternalChat | undefined,
  mayOpenDMs: boolean,
): InternalChat | null {
  const isDM = lastChannel?.type === ChatTypes.Direct;
  if (lastChannel?.status === ChatStatus.Active && (!isDM || mayOpenDMs)) {
    return lastChannel;
  }
  const firstChatOf = (space: ViewSpace | undefined) =>
    space?.sections.find(({ channels }) => channels.length > 0)?.channels[0];
  return firstChatOf(spaces.find(({ id }) => id)) ?? firstChatOf(spaces.find(({ id }) => !id)) ?? null;
}

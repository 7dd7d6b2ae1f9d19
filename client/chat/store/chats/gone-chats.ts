import { ChatReference } from '@client/core/api/chat/chat-paths';
import { FacadeEvent } from '@client/core/facade/base-facade';

import { HalvioFacadeEvents } from '../halvio-facade-events';

/**
 * Tells which chats an event has taken from the person: a channel goes with its threads, a space with all its chats.
 * Nothing for events that take none.
 */
export function goneBy({
  type,
  payload,
}: FacadeEvent<HalvioFacadeEvents>): ((chat: Partial<ChatReference>) => boolean) | undefined {
  switch (type) {
    case 'RemovedFromChannel':
    case 'ChannelArchived':
      return ({ id, parentChannelId }) => [id, parentChannelId].includes(payload.channelId);
    case 'RemovedFromSpace':
      return ({ spaceId }) => spaceId === payload.spaceId;
    default:
      return undefined;
  }
}

import { ChatTypes } from '@client/core/records/chat-enums';

/** What the chat store tells whoever moves through the chats. */
export interface HalvioFacadeEvents {
  /** The store doesn't hold the chat yet. */
  readonly AddedToChannel: { readonly channelId: string; readonly channelType?: ChatTypes };
  /** The chat's record stays until the next load of the list. */
  readonly RemovedFromChannel: { readonly channelId: string };
  readonly AddedToSpace: { readonly spaceId: string };
  /** Raised while the store still holds the space and its chats. */
  readonly RemovedFromSpace: { readonly spaceId: string };
  /** By the signed-in person, in this window. */
  readonly ChannelCreated: { readonly channelId: string; readonly channelType: ChatTypes };
  readonly ChannelArchived: { readonly channelId: string };
  /** Messages may have been missed: what is on screen has to be read again. */
  readonly ReloadCurrentChannelMessages: undefined;
}

export type RaiseEvent = <Type extends keyof HalvioFacadeEvents>(
  type: Type,
  payload: HalvioFacadeEvents[Type],
) => void;

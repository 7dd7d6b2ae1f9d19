import { ChatTypes } from '@common/protocol/chat-enums';

interface Deed {
  /** Whether the person has done it in this window, so that they needn't be told. */
  readonly isOwnDeed?: boolean;
}

/** Events of the chat store for the parts that lead from chat to chat. */
export interface HalvioFacadeEvents {
  /** The signed-in person is a new member of a chat that the store doesn't hold yet. */
  readonly AddedToChannel: { readonly channelId: string; readonly channelType?: ChatTypes };
  /**
   * The chat's record stays until no view shows it any more. After a gap in the connection it is gone at once; then
   * its name comes with the event.
   */
  readonly RemovedFromChannel: { readonly channelId: string; readonly name?: string } & Deed;
  readonly AddedToSpace: { readonly spaceId: string };
  /** Raised while the store still holds the space and its chats. */
  readonly RemovedFromSpace: { readonly spaceId: string } & Deed;
  /** The signed-in person has created a chat in this window. */
  readonly ChannelCreated: { readonly channelId: string; readonly channelType: ChatTypes };
  readonly ChannelArchived: {
    readonly channelId: string;
    /** Missing when the person has done it in this window, or the store didn't hold the chat. */
    readonly name?: string;
    /** Whether the person was only looking. Then the channel may also have become one for its members. */
    readonly wasBrowsed?: boolean;
  };
  /** Messages may have been missed: what is on screen has to be read again. */
  readonly ReloadCurrentChannelMessages: undefined;
}

export type RaiseEvent = <Type extends keyof HalvioFacadeEvents>(
  type: Type,
  payload: HalvioFacadeEvents[Type],
) => void;

import { ChatMessage, ChatThreadSummary, InternalChat } from '@common/protocol/chat-records';

/** How a message is shown. */
export interface MessageViewFlags {
  readonly bundleWithPrevious?: boolean;
  readonly bundleWithNext?: boolean;
  readonly isNewDate?: boolean;
  readonly isFirstUnread?: boolean;
  readonly isScrollTarget?: boolean;
  readonly isQuickScrollTarget?: boolean;
  readonly isEphemeral?: boolean;
  readonly ephemeralVariant?: string;
}

/** A message with what only this client knows of it. */
export interface ShownMessage extends ChatMessage {
  readonly vm?: MessageViewFlags;
}

/** A chat with what only this client knows of it. */
export interface ShownChat extends InternalChat {
  readonly isMuted?: boolean;
  /** Whether a jump to one message is under way. */
  readonly isLoadingParticularMessage?: boolean;
}

/** A thread as its channel lists it. */
export interface ShownThread extends ChatThreadSummary {
  readonly channelId?: string;
}

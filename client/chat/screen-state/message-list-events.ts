/** Events between the message list and whoever leads to a message. */
export const MessageListEvent = {
  UsernameClicked: 'UsernameClicked',
  ChannelClicked: 'ChannelClicked',
  /** The message is loaded and has to come into view. */
  ScrollToMessage: 'ScrollToMessage',
  /** The messages around the target are being loaded. */
  JumpToMessage: 'JumpToMessage',
} as const;

export interface MessageTarget {
  readonly chatId: string;
  readonly messageId: string;
}

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    UsernameClicked: string;
    ChannelClicked: string;
    ScrollToMessage: MessageTarget;
    JumpToMessage: MessageTarget;
  }
}

/** Events by which the call's parts in one window talk to each other. */
export const CallBusEvents = {
  ReceiveReaction: 'ReceiveReaction',
  ReceiveRaiseHand: 'ReceiveRaiseHand',
  /** Carries the id of the user. */
  ReceiveLowerHand: 'ReceiveLowerHand',
  ReceivePresenceChange: 'ReceivePresenceChange',
} as const;

/** A reaction or a raised hand, as the call shows it once. */
export interface ReceivedReaction {
  readonly id: string;
  readonly userId: string;
  /** The name with colons, such as ":raised_hand:". */
  readonly emojiCode: string;
  /** The picture of an emoji of the org's own. */
  readonly imageUrl?: string;
}

export interface CallPresenceChange {
  readonly userId: string;
  readonly name: string;
  readonly kind: 'Joined' | 'Left';
}

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    ReceiveReaction: ReceivedReaction;
    ReceiveRaiseHand: ReceivedReaction;
    ReceiveLowerHand: string;
    ReceivePresenceChange: CallPresenceChange;
  }
}

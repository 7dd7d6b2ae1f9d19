/** Events for menus that were opened from an aside which shows only while it is pointed at. */
export const AsideBusEvents = {
  /** Lets the aside stay while the pointer leaves it for the menu. */
  IgnoreMouseOut: 'IgnoreMouseOut',
  ListenForMouseOut: 'ListenForMouseOut',
} as const;

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    IgnoreMouseOut: void;
    ListenForMouseOut: void;
  }
}

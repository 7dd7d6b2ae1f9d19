/** Events for menus that were opened from an aside which shows only while it is pointed at. */
export const AsideBusEvents = {
  /** The pointer leaves the aside for the menu, so the aside has to stay. */
  IgnoreMouseOut: 'IgnoreMouseOut',
  ListenForMouseOut: 'ListenForMouseOut',
} as const;

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    IgnoreMouseOut: void;
    ListenForMouseOut: void;
  }
}

/** For menus opened from an aside that shows only while it is pointed at. */
export const AsideBusEvents = {
  /** The pointer leaves for the menu: the aside stays. */
  IgnoreMouseOut: 'IgnoreMouseOut',
  ListenForMouseOut: 'ListenForMouseOut',
} as const;

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    IgnoreMouseOut: void;
    ListenForMouseOut: void;
  }
}

import { ScreenShareSource } from '@common/desktop/desktop-bridge';

/** What the desktop host asks of the client's features. */
export const ElectronBusEvents = {
  /** Asks which screen or window to share. */
  ReceiveScreenShareSources: 'ReceiveScreenShareSources',
} as const;

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    ReceiveScreenShareSources: readonly ScreenShareSource[];
  }
}

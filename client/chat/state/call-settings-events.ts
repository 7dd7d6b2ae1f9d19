import { GlobalHalvioUserSettings } from '@client/core/records/chat-records';

export type CallUserSettings = NonNullable<GlobalHalvioUserSettings['callUserSettings']>;

/** How the person's call settings reach the calls, and come back changed. */
declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    UserSettingsChanged: CallUserSettings;
    /** Asks for them to be saved. */
    CallUserSettingsUpdated: CallUserSettings;
  }
}

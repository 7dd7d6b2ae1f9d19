import { GlobalHalvioUserSettings } from '@client/core/records/chat-records';

export type CallUserSettings = NonNullable<GlobalHalvioUserSettings['callUserSettings']>;

/** How the person's call settings reach the calls, and come back changed. */
export const CallSettingsBusEvents = {
  UserSettingsChanged: 'UserSettingsChanged',
  /** Asks for them to be saved. */
  CallUserSettingsUpdated: 'CallUserSettingsUpdated',
} as const;

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    UserSettingsChanged: CallUserSettings;
    CallUserSettingsUpdated: CallUserSettings;
  }
}

import { GlobalHalvioUserSettings } from '@common/protocol/chat-records';

export type CallUserSettings = NonNullable<GlobalHalvioUserSettings['callUserSettings']>;

/** Events that carry the person's call settings to the calls, and changes of them back. */
declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    UserSettingsChanged: CallUserSettings;
    /** Asks the chat to save changed settings. */
    CallUserSettingsUpdated: CallUserSettings;
  }
}

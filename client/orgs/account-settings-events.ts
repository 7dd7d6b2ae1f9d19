import { PersonSettings, User } from '@client/core/records/people-records';

/** Events about people and their settings that parts above this layer answer. */
export const AccountSettingsBusEvents = {
  /** Opens the direct message with a user, or starts it. */
  SendDM: 'SendDM',
  /** Somebody's record has changed; copies of it elsewhere follow. */
  UserUpdated: 'UserUpdated',
  /** Asks for these person settings to be saved. The socket message of the same name is another thing. */
  PersonSettingsUpdated: 'PersonSettingsUpdated',
} as const;

/** `email` is there only when the service has said it. */
export type UserUpdate = Pick<
  User,
  | 'firstName'
  | 'lastName'
  | 'fullName'
  | 'photoUrl'
  | 'photoVersion'
  | 'jobTitle'
  | 'nickname'
  | 'location'
  | 'timezone'
  | 'isGuestUser'
  | 'email'
> & { readonly userId: string };

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    SendDM: string;
    UserUpdated: UserUpdate;
    PersonSettingsUpdated: PersonSettings;
  }
}

import { PersonSettings, User } from '@client/core/records/people-records';

/** Events about people and their settings that parts above this layer answer. */
export const AccountSettingsBusEvents = {
  /** Opens the direct message with a user, or starts it. */
  SendDM: 'SendDM',
  /** Somebody's record has changed, so copies of it have to follow. */
  UserUpdated: 'UserUpdated',
  /**
   * Asks for these person settings to be saved. Not to be confused with the socket message of the same name.
   */
  PersonSettingsUpdated: 'PersonSettingsUpdated',
  /** Opens the account settings on one of their pages. */
  OpenAccountSettings: 'OpenAccountSettings',
} as const;

/** The pages of the account settings. */
export type AccountSettingsPage =
  'details' | 'preferences' | 'security' | 'appearance' | 'calls' | 'connected-apps';

/** `email` is missing if the service didn't send it. */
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
    OpenAccountSettings: { readonly page: AccountSettingsPage };
  }
}

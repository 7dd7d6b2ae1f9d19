import { PersonSettings, User } from '@common/protocol/people-records';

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
    /** Opens the direct message with a user, or starts it. */
    SendDM: string;
    /** Somebody's record has changed, so copies of it have to follow. */
    UserUpdated: UserUpdate;
    /**
     * Asks for these person settings to be saved. Not to be confused with the socket message of the same name.
     */
    PersonSettingsUpdated: PersonSettings;
    /** Opens the account settings on one of their pages. */
    OpenAccountSettings: { readonly page: AccountSettingsPage };
  }
}

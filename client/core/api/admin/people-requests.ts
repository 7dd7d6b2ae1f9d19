/*
 * Adds the requests about people to the inherited sign-in ones: looking them up, changing roles
 * and profiles, inviting or importing them, and handling their statuses. Methods build a path
 * below the current org and pass it to the inherited helpers. Two reads override the retry setting
 * through the request context, and completing a registration goes through postTrusted, which also
 * exchanges the device's list of known logins. Many changes resolve to unknown, so callers read
 * again if they need the result.
 */
import { withRetry } from '../../http/retry-context';
import { RecentStatus, Roles, User, UserStatus } from '../../records/people-records';
import { ScopedRole } from '../../records/permission';
import { path } from '../path';
import { SignInRequests } from './sign-in-requests';

/** E-mail addresses to invite, and the page that the invitation leads to. */
export interface Invitation {
  /**
   * Either list may be left out; inviteUsers sends an empty one in its place.
   */
  readonly newUsers?: readonly string[];
  readonly newGuests?: readonly string[];
  readonly inviteRedirectUrl: string;
}

/**
 * One row of a bulk import. Just the e-mail address is required, and missing fields drop out of
 * the JSON instead of being sent as empty.
 */
export interface ImportedUser {
  readonly email: string;
  readonly firstName?: string;
  readonly lastName?: string;
  readonly nickname?: string;
  readonly jobTitle?: string;
  readonly location?: string;
  readonly isGuest?: boolean;
}

/** What a new member says of themselves; the password is missing where the org allows none. */
export interface UserRegistration {
  readonly firstName?: string;
  readonly lastName?: string;
  readonly nickname?: string;
  readonly jobTitle?: string;
  readonly location?: string;
  readonly password?: string;
  /**
   * Lets a form pass on extra fields, which completeUserRegistration copies into the body. The
   * price is that a misspelt field name still compiles.
   */
  readonly [field: string]: unknown;
}

/**
 * Leaves out the two ids, since the status id and the user id belong in the path. What remains is
 * optional, so one type serves both creating and changing.
 */
export type NewUserStatus = Partial<Omit<UserStatus, 'id' | 'userId'>>;

/** The people of the current org, their rights and their statuses. */
export abstract class PeopleRequests extends SignInRequests {
  getUsers(): Promise<User[]> {
    return this.get('v1/orgs/[org]/users');
  }

  getUser(userId: string): Promise<User> {
    return this.get(path`v1/orgs/[org]/users/${userId}`);
  }

  /** A read, whatever its method says. */
  search(userIds: readonly string[]): Promise<User[]> {
    // The ids need a body, hence the POST. Retrying is switched on explicitly because repeating
    // this request changes nothing.
    return this.post('v1/orgs/[org]/users/search', { userIds }, { context: withRetry(true) });
  }

  /** Whoever asks has retries of their own. */
  getUserPermissions(userId: string): Promise<string[]> {
    // Retries are switched off here, as they would multiply with the caller's: three attempts
    // outside times three inside would make nine requests.
    return this.get(path`v1/orgs/[org]/users/${userId}/permissions`, { context: withRetry(false) });
  }

  getUserGroupIds(userId: string): Promise<string[]> {
    return this.get(path`v1/orgs/[org]/users/${userId}/userGroups`);
  }

  /**
   * The scope goes into the query, not into the path, so its encoding is left to the HTTP client.
   */
  getUserScopedRoles(scope: string, userId: string): Promise<ScopedRole[]> {
    return this.get(path`v1/orgs/[org]/users/${userId}/scopedRoles`, { params: { scope } });
  }

  /**
   * A PATCH with just the changed fields, answered with the whole user.
   */
  updateUser(userId: string, changes: Partial<User>): Promise<User> {
    return this.patch(path`v1/orgs/[org]/users/${userId}`, changes);
  }

  /**
   * The list is sent as the full set of roles under PUT: to add one, pass the present roles
   * together with the new one.
   */
  updateUserRoles(userId: string, roles: readonly Roles[]): Promise<unknown> {
    return this.put(path`v1/orgs/[org]/users/${userId}/roles`, { roles });
  }

  updateUserAvatar(userId: string, imageData: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/users/${userId}/photo`, { imageData });
  }

  removeUserAvatar(userId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/users/${userId}/photo`);
  }

  convertUsersToGuestAccounts(userIds: readonly string[]): Promise<unknown> {
    return this.post('v1/orgs/[org]/users/convertToGuestAccounts', { userIds });
  }

  convertUsersFromGuestAccounts(userIds: readonly string[]): Promise<unknown> {
    return this.post('v1/orgs/[org]/users/convertFromGuestAccounts', { userIds });
  }

  deleteUser(userId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/users/${userId}`);
  }

  /**
   * Goes to the collection itself, with the ids in the body; deleteUser names its one target in
   * the path.
   */
  deleteUsers(userIds: readonly string[]): Promise<unknown> {
    return this.delete('v1/orgs/[org]/users', { body: { userIds } });
  }

  /**
   * The defaults fill in for undefined, so both lists are in the body even when one kind of person
   * is invited. With newUsers ['a'] and no guests, it sends newUsers ['a'] and newGuests [].
   */
  inviteUsers({ newUsers = [], newGuests = [], inviteRedirectUrl }: Invitation): Promise<unknown> {
    return this.post('v1/orgs/[org]/users/invite', { newUsers, newGuests, inviteRedirectUrl });
  }

  bulkImportUsers(users: readonly ImportedUser[], inviteRedirectUrl: string): Promise<unknown> {
    return this.post('v1/orgs/[org]/users/bulk', { inviteRedirectUrl, users });
  }

  sendWelcomeEmails(userIds: readonly string[], loginRedirectUrl: string): Promise<unknown> {
    return this.post('v1/orgs/[org]/users/sendWelcomeEmails', { userIds, loginRedirectUrl });
  }

  generateReport(emailAddresses: readonly string[]): Promise<unknown> {
    return this.post('v1/orgs/[org]/users/accountReport', { emailAddresses });
  }

  completeUserRegistration(
    userId: string,
    registration: UserRegistration,
    inviteRedirectUrl: string,
  ): Promise<unknown> {
    // The redirect address comes last on purpose: registration accepts arbitrary fields, and one
    // named inviteRedirectUrl would otherwise replace the argument.
    const body = { ...registration, inviteRedirectUrl };
    // Resolves to the answer's body, or null if there is none, after the device's known logins
    // have been updated.
    return this.postTrusted(path`v1/orgs/[org]/users/${userId}/registration/complete`, body);
  }

  setUserStatus(userId: string, status: NewUserStatus): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/users/${userId}/statuses`, status);
  }

  /**
   * Needs the id of the status as well as the user's, whereas setUserStatus posts a new one to the
   * collection.
   */
  updateUserStatus(userId: string, statusId: string, changes: NewUserStatus): Promise<unknown> {
    return this.patch(path`v1/orgs/[org]/users/${userId}/statuses/${statusId}`, changes);
  }

  clearUserStatus(userId: string, statusId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/users/${userId}/statuses/${statusId}`);
  }

  /**
   * A person may have no current status, so null is a normal result here and not an error.
   */
  getCurrentStatus(userId: string): Promise<UserStatus | null> {
    return this.get(path`v1/orgs/[org]/users/${userId}/statuses/current`);
  }

  getUserStatus(userId: string, statusId: string): Promise<UserStatus> {
    return this.get(path`v1/orgs/[org]/users/${userId}/statuses/${statusId}`);
  }

  getRecentStatuses(userId: string): Promise<RecentStatus[]> {
    return this.get(path`v1/orgs/[org]/users/${userId}/statuses/recent`);
  }

  /**
   * Takes the id of an entry in the recent list. Ending a status that is still set is the work of
   * clearUserStatus, with its own id.
   */
  deleteRecentStatus(userId: string, recentStatusId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/users/${userId}/statuses/recent/${recentStatusId}`);
  }
}

/*
 * Translates operations on an org's people into single HTTP calls and passes on the promise of
 * each answer. It keeps no state and checks no input, so callers must bring their records up to
 * date themselves. Ids of single people go into the URL through the path tag, while lists go into
 * the body.
 */
import { Service } from '@angular/core';

import { AdminApi } from '@client/core/api/admin-api';
import { path } from '@client/core/api/path';
import { withRetry } from '@client/core/http/retry-context';
import { AccountReportEntry, Roles, User } from '@common/protocol/people-records';

/** E-mail addresses to invite, and the page that the invitation leads to. */
export interface Invitation {
  readonly newUsers?: readonly string[];
  readonly newGuests?: readonly string[];
  readonly inviteRedirectUrl: string;
}

export interface ImportedUser {
  readonly email: string;
  readonly firstName?: string;
  readonly lastName?: string;
  readonly nickname?: string;
  readonly jobTitle?: string;
  readonly location?: string;
  readonly isGuestUser?: boolean;
}

/** The REST client of the people of the current org. */
@Service()
export class UsersApi extends AdminApi {
  getUsers(): Promise<User[]> {
    return this.get('v1/orgs/[org]/users');
  }

  /** Searches are sent as POST but change nothing, so they may be repeated. */
  search(userIds: readonly string[]): Promise<User[]> {
    return this.post('v1/orgs/[org]/users/search', { userIds }, { context: withRetry(true) });
  }

  /**
   * Sends just the given fields, and resolves to the record as the service answers it.
   */
  updateUser(userId: string, changes: Partial<User>): Promise<User> {
    return this.patch(path`v1/orgs/[org]/users/${userId}`, changes);
  }

  updateUserRoles(userId: string, roles: readonly Roles[]): Promise<unknown> {
    return this.put(path`v1/orgs/[org]/users/${userId}/roles`, { roles });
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
   * The ids travel in the body of the DELETE, so their number isn't limited by the length of a
   * URL.
   */
  deleteUsers(userIds: readonly string[]): Promise<unknown> {
    return this.delete('v1/orgs/[org]/users', { body: { userIds } });
  }

  /**
   * A list left out is sent as an empty array: inviting only newUsers ['x'] also sends newGuests
   * []. The defaults replace undefined, not null.
   */
  inviteUsers({ newUsers = [], newGuests = [], inviteRedirectUrl }: Invitation): Promise<unknown> {
    return this.post('v1/orgs/[org]/users/invite', { newUsers, newGuests, inviteRedirectUrl });
  }

  /**
   * Guests are marked person by person here, unlike in an invitation, where the list decides. One
   * redirect URL serves the whole import.
   */
  bulkImportUsers(users: readonly ImportedUser[], inviteRedirectUrl: string): Promise<unknown> {
    return this.post('v1/orgs/[org]/users/bulk', { inviteRedirectUrl, users });
  }

  sendWelcomeEmails(userIds: readonly string[], loginRedirectUrl: string): Promise<unknown> {
    return this.post('v1/orgs/[org]/users/sendWelcomeEmails', { userIds, loginRedirectUrl });
  }

  /**
   * Looks accounts up by address instead of id. Unlike a search, the request isn't marked as
   * repeatable.
   */
  generateReport(emailAddresses: readonly string[]): Promise<AccountReportEntry[]> {
    return this.post('v1/orgs/[org]/users/accountReport', { emailAddresses });
  }
}

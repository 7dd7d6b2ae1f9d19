import { Service } from '@angular/core';

import { path } from '../api/path';
import { TrustedApi } from '../api/trusted-api';

/** What a new member says of themselves; the password is missing where the org allows none. */
export interface UserRegistration {
  readonly firstName?: string;
  readonly lastName?: string;
  readonly nickname?: string;
  readonly jobTitle?: string;
  readonly location?: string;
  readonly password?: string;
  readonly [field: string]: unknown;
}

/** The REST client of people's pictures and of the end of their registration. */
@Service()
export class AccountProfileApi extends TrustedApi {
  updateUserAvatar(userId: string, imageData: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/users/${userId}/photo`, { imageData });
  }

  removeUserAvatar(userId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/users/${userId}/photo`);
  }

  completeUserRegistration(
    userId: string,
    registration: UserRegistration,
    inviteRedirectUrl: string,
  ): Promise<unknown> {
    const body = { ...registration, inviteRedirectUrl };
    return this.postTrusted(path`v1/orgs/[org]/users/${userId}/registration/complete`, body);
  }
}

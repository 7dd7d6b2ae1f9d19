import { Service, inject } from '@angular/core';

import { Org } from '@common/protocol/people-records';

import { OrgsApi } from '../api/orgs-api';
import { Feedback } from '../feedback/feedback';
import { isHttpErrorResponse } from '../http/http-errors';
import { LocationConfigService } from '../location/location-config.service';
import { SessionStore } from '../session/session-store';
import { registrationAddress } from '../sign-in/return-addresses';
import { AccountProfileApi, UserRegistration } from './account-profile-api';

/** Pictures of people and orgs, and the end of their registration. Images travel as data URLs. */
@Service()
export class AccountProfile {
  private readonly api = inject(AccountProfileApi);
  private readonly orgs = inject(OrgsApi);
  private readonly session = inject(SessionStore);
  private readonly location = inject(LocationConfigService);
  private readonly feedback = inject(Feedback);

  readonly uploadUserAvatar = async (
    userId: string,
    imageData: string,
    onDone?: () => void,
  ): Promise<void> => {
    const request = this.api.updateUserAvatar(userId, imageData);
    await this.report(request, 'There was an error uploading the avatar.');
    this.feedback.showSuccess('Avatar uploaded successfully.');
    onDone?.();
  };

  readonly removeUserAvatar = async (userId: string): Promise<void> => {
    await this.report(this.api.removeUserAvatar(userId), 'There was an error removing the avatar.');
    this.feedback.showSuccess('Avatar removed successfully.');
  };

  /** Gives the org with its new picture, unless the caller doesn't want it. */
  readonly uploadOrgAvatar = async (
    orgId: string,
    imageData: string,
    reloadOrg = true,
    onDone?: () => void,
  ): Promise<Org | undefined> => {
    const request = this.orgs
      .updateOrgLogo(orgId, imageData)
      .then(() => (reloadOrg ? this.orgs.getOrg() : undefined));
    const org = await this.report(request, 'There was an error uploading the org avatar.');
    this.feedback.showSuccess('Org avatar uploaded successfully.');
    onDone?.();
    return org;
  };

  readonly removeOrgLogo = async (orgId: string): Promise<void> => {
    await this.report(this.orgs.removeOrgLogo(orgId), 'There was an error removing the org avatar.');
    this.feedback.showSuccess('Org avatar removed successfully.');
  };

  readonly completeOrgRegistration = async (orgId: string, orgName: string): Promise<void> => {
    const request = this.orgs.completeOrgRegistration(orgId, orgName);
    await this.report(request, 'There was an error completing the org registration.');
    this.endRegistration();
  };

  readonly completeUserRegistration = async (
    userId: string,
    registration: UserRegistration,
    endRegistering: boolean,
  ): Promise<void> => {
    const { registrationRedirectBase, prNumber } = this.location;
    const returnAddress = registrationAddress(registrationRedirectBase, prNumber);
    const request = this.api.completeUserRegistration(userId, registration, returnAddress);
    try {
      await request;
    } catch (error) {
      if (isHttpErrorResponse(error) && error.status === 400 && error.error === 'SET_PASSWORD_FAILED') {
        this.feedback.alert(
          'More than 5 minutes has passed since you began registration. A new welcome email will be sent so you can start the registration process again.',
          'Token Expired',
        );
      } else {
        this.feedback.showError('There was an error completing the user registration.', error);
      }
      throw error;
    }
    if (endRegistering) {
      this.endRegistration();
    }
  };

  private endRegistration(): void {
    this.session.hold({ isRegistering: false });
  }

  /** Shows a toast when the request fails, and passes the failure on. */
  private async report<T>(request: Promise<T>, failure: string): Promise<T> {
    try {
      return await request;
    } catch (error) {
      this.feedback.showError(failure, error);
      throw error;
    }
  }
}

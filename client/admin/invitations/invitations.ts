import { Service, inject } from '@angular/core';

import { Commands } from '@client/core/facade/commands';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { registrationAddress } from '@client/core/sign-in/return-addresses';
import { ImportedUser, Invitation, UsersApi } from '@client/orgs/users/users-api';
import { AccountReportEntry } from '@common/protocol/people-records';

/** The most people that the service takes in one request. */
const SLICE_SIZE = 50;

/** Brings new people into the org. A toast tells the outcome; a failure is passed on. */
@Service()
export class Invitations {
  private readonly api = inject(UsersApi);
  private readonly commands = new Commands();
  private readonly location = inject(LocationConfigService);

  async inviteUsers(invitation: Omit<Invitation, 'inviteRedirectUrl'>): Promise<void> {
    await this.commands.run({
      send: () => this.api.inviteUsers({ ...invitation, inviteRedirectUrl: this.redirect() }),
      success: 'Invitations sent',
      failure: 'There was an error inviting users.',
    });
  }

  /** Imports people in portions. After a failure the rest isn't sent. Sending everybody again adds nobody twice. */
  async bulkImportUsers(users: readonly ImportedUser[]): Promise<void> {
    await this.commands.run({
      send: async (asSender) => {
        for (let start = 0; start < users.length; start += SLICE_SIZE) {
          const slice = users.slice(start, start + SLICE_SIZE);
          await asSender(() => this.api.bulkImportUsers(slice, this.redirect()));
        }
      },
      success: 'Users imported successfully',
      failure: 'There was an error importing users.',
    });
  }

  /** Tells which of the addresses the org has. */
  generateAccountReport(emailAddresses: readonly string[]): Promise<readonly AccountReportEntry[]> {
    return this.commands.run({
      send: () => this.api.generateReport(emailAddresses),
      failure: 'There was an error inviting users',
    });
  }

  private redirect(): string {
    return registrationAddress(this.location.registrationRedirectBase, this.location.prNumber);
  }
}

import { Service, inject } from '@angular/core';

import { Feedback } from '@client/core/feedback/feedback';
import { withToasts } from '@client/core/feedback/with-toasts';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { registrationAddress } from '@client/core/sign-in/return-addresses';
import { ImportedUser, Invitation, UsersApi } from '@client/orgs/users/users-api';
import { AccountReportEntry } from '@common/protocol/people-records';

/** The service takes no more people in one request. */
const SLICE_SIZE = 50;

/** Brings new people into the org. A toast tells the outcome; a failure is passed on. */
@Service()
export class Invitations {
  private readonly api = inject(UsersApi);
  private readonly feedback = inject(Feedback);
  private readonly location = inject(LocationConfigService);

  async inviteUsers(invitation: Omit<Invitation, 'inviteRedirectUrl'>): Promise<void> {
    const toasts = { success: 'Invitations sent', failure: 'There was an error inviting users.' };
    await withToasts(this.feedback, toasts, () =>
      this.api.inviteUsers({ ...invitation, inviteRedirectUrl: this.redirect() }),
    );
  }

  /** The first failure keeps back all that follows. Sending everybody again adds nobody twice. */
  async bulkImportUsers(users: readonly ImportedUser[]): Promise<void> {
    const toasts = {
      success: 'Users imported successfully',
      failure: 'There was an error importing users.',
    };
    await withToasts(this.feedback, toasts, async () => {
      for (let start = 0; start < users.length; start += SLICE_SIZE) {
        await this.api.bulkImportUsers(users.slice(start, start + SLICE_SIZE), this.redirect());
      }
    });
  }

  /** Tells which of the addresses the org has. */
  generateAccountReport(emailAddresses: readonly string[]): Promise<readonly AccountReportEntry[]> {
    const toasts = { failure: 'There was an error inviting users' };
    return withToasts(this.feedback, toasts, () => this.api.generateReport(emailAddresses));
  }

  private redirect(): string {
    return registrationAddress(this.location.registrationRedirectBase, this.location.prNumber);
  }
}

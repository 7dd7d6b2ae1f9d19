import { Service, inject } from '@angular/core';

import { Feedback } from '@client/core/feedback/feedback';
import { Toasts, withToasts } from '@client/core/feedback/with-toasts';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { registrationAddress } from '@client/core/sign-in/return-addresses';
import { StringUtils } from '@client/core/utils/string-utils';
import { Roles } from '@common/protocol/people-records';

import { UsersApi } from './users-api';
import { UsersFacade } from './users.facade';

/**
 * What owners and admins do with the people of their org, besides editing their profiles. A toast tells the outcome; a
 * failure is passed on. Nothing changes before the service has accepted it.
 */
@Service()
export class UserAdministration {
  private readonly users = inject(UsersFacade);
  private readonly api = inject(UsersApi);
  private readonly feedback = inject(Feedback);
  private readonly location = inject(LocationConfigService);

  /** Replaces the person's roles in the org by these. */
  async updateUserRoles(userId: string, roles: readonly Roles[]): Promise<void> {
    await this.change(userId, () => this.api.updateUserRoles(userId, roles), {
      success: 'User role updated successfully.',
      failure: 'There was an error updating the user role.',
    });
  }

  async convertUserToGuest(userId: string): Promise<void> {
    await this.change(userId, () => this.api.convertUsersToGuestAccounts([userId]), {
      success: 'User converted to a guest successfully.',
      failure: 'There was an error converting the user to a guest.',
    });
  }

  async convertUserToTeammate(userId: string): Promise<void> {
    await this.change(userId, () => this.api.convertUsersFromGuestAccounts([userId]), {
      success: 'User converted to a teammate successfully.',
      failure: 'There was an error converting the user to a teammate.',
    });
  }

  async deleteUser(userId: string): Promise<void> {
    const toasts = { success: 'User deleted successfully', failure: 'Failed to delete user' };
    await this.remove([userId], () => this.api.deleteUser(userId), toasts);
  }

  async deleteUsers(userIds: readonly string[]): Promise<void> {
    if (userIds.length) {
      await this.remove(userIds, () => this.api.deleteUsers(userIds), {
        success: `${StringUtils.count(userIds.length, 'teammate')} deleted successfully`,
        failure: `Failed to delete ${userIds.length === 1 ? 'teammate' : 'teammates'}`,
      });
    }
  }

  async sendWelcomeEmails(userIds: readonly string[]): Promise<void> {
    if (userIds.length) {
      const { registrationRedirectBase, prNumber } = this.location;
      const toasts = {
        success: `Welcome ${userIds.length === 1 ? 'email' : 'emails'} sent`,
        failure: 'There was an error sending welcome emails.',
      };
      await withToasts(this.feedback, toasts, () =>
        this.api.sendWelcomeEmails(userIds, registrationAddress(registrationRedirectBase, prNumber)),
      );
    }
  }

  private async change(userId: string, request: () => Promise<unknown>, toasts: Toasts): Promise<void> {
    if (this.users.usersMap().has(userId)) {
      const belongs = this.users.generation.ofCommand();
      await withToasts(this.feedback, toasts, async () => {
        await request();
        await this.readAgain(userId, belongs);
      });
    }
  }

  private async remove(
    userIds: readonly string[],
    request: () => Promise<unknown>,
    toasts: Toasts,
  ): Promise<void> {
    const belongs = this.users.generation.ofCommand();
    await withToasts(this.feedback, toasts, request);
    if (belongs()) {
      this.users.records.answer([], userIds);
    }
  }

  /** The change has succeeded even if its result can't be read now; the socket also tells of it. */
  private async readAgain(userId: string, belongs: () => boolean): Promise<void> {
    if (belongs()) {
      await this.users.reloadUser(userId);
    }
  }
}

/*
 * Sends role changes, guest conversions, deletions and welcome e-mails to the service through one
 * command runner, which is given the texts for the outcome. Changes of a single person share a
 * path that reads the person again after acceptance, because the new record isn't computed here.
 * Deletions instead take the people out of the shared records once the command is done, and
 * welcome e-mails touch no record.
 */
import { Service, inject } from '@angular/core';

import { Command, Commands } from '@client/core/facade/commands';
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
  /**
   * Reads `users`, so it has to stay below that field: fields are initialised in the order in
   * which they are written.
   */
  private readonly commands = new Commands(this.users.generation);
  private readonly location = inject(LocationConfigService);

  /** Replaces the person's roles in the org by these. */
  updateUserRoles(userId: string, roles: readonly Roles[]): Promise<void> {
    return this.change(userId, {
      send: () => this.api.updateUserRoles(userId, roles),
      success: 'User role updated successfully.',
      failure: 'There was an error updating the user role.',
    });
  }

  convertUserToGuest(userId: string): Promise<void> {
    return this.change(userId, {
      send: () => this.api.convertUsersToGuestAccounts([userId]),
      success: 'User converted to a guest successfully.',
      failure: 'There was an error converting the user to a guest.',
    });
  }

  convertUserToTeammate(userId: string): Promise<void> {
    return this.change(userId, {
      send: () => this.api.convertUsersFromGuestAccounts([userId]),
      success: 'User converted to a teammate successfully.',
      failure: 'There was an error converting the user to a teammate.',
    });
  }

  async deleteUser(userId: string): Promise<void> {
    await this.commands.run({
      send: () => this.api.deleteUser(userId),
      // No users to store and one id that is gone: the record is dropped and the id stays marked
      // as settled, so it isn't taken for somebody not yet loaded.
      done: () => this.users.records.answer([], [userId]),
      success: 'User deleted successfully',
      failure: 'Failed to delete user',
    });
  }

  async deleteUsers(userIds: readonly string[]): Promise<void> {
    // An empty selection sends nothing and shows no toast.
    if (userIds.length) {
      await this.commands.run({
        send: () => this.api.deleteUsers(userIds),
        done: () => this.users.records.answer([], userIds),
        success: `${StringUtils.count(userIds.length, 'teammate')} deleted successfully`,
        failure: `Failed to delete ${userIds.length === 1 ? 'teammate' : 'teammates'}`,
      });
    }
  }

  async sendWelcomeEmails(userIds: readonly string[]): Promise<void> {
    if (userIds.length) {
      const { registrationRedirectBase, prNumber } = this.location;
      await this.commands.run({
        send: () =>
          this.api.sendWelcomeEmails(userIds, registrationAddress(registrationRedirectBase, prNumber)),
        success: `Welcome ${userIds.length === 1 ? 'email' : 'emails'} sent`,
        failure: 'There was an error sending welcome emails.',
      });
    }
  }

  /** The change has succeeded even if its result can't be read now; the socket also tells of it. */
  private async change(userId: string, command: Command): Promise<void> {
    // For somebody who isn't in the store nothing is sent, and the promise resolves without a
    // toast.
    if (this.users.usersMap().has(userId)) {
      // Obtained before the command, so that it also covers the time in which the request is under
      // way.
      const belongs = this.users.generation.ofCommand();
      await this.commands.run(command);
      // A refused command has thrown before this point, so only accepted changes are read again.
      // The reload is awaited, so callers go on after it has ended.
      if (belongs()) {
        await this.users.reloadUser(userId);
      }
    }
  }
}

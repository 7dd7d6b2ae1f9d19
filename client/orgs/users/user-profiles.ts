import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Commands } from '@client/core/facade/commands';
import { Generation } from '@client/core/facade/generation';
import { pick } from '@client/core/forms/field-changes';
import { LoggerService } from '@client/core/logging/logger.service';
import { AuthLockedOutError, explained } from '@client/core/session/auth-errors';
import { importAgain } from '@client/core/utils/async/import-again';
import { onDemand } from '@client/core/utils/async/on-demand';
import { User } from '@common/protocol/people-records';

import { UserReader } from './user-reader';
import { UserRecords } from './user-records';
import { UsersApi } from './users-api';

/** What can be changed in a profile, one's own or, as an admin, that of others. */
export type ProfileChanges = Partial<
  Pick<User, 'firstName' | 'lastName' | 'nickname' | 'jobTitle' | 'location'>
>;

/** The time that the person has to read that their password has changed. */
const PASSWORD_FOLLOW_UP_MS = 500;

/** Profiles, pictures and passwords: that part of `UsersFacade`. Every method rejects after a failure that it has shown. */
export class UserProfiles {
  private readonly api = inject(UsersApi);
  private readonly auth = inject(AuthFacade);
  private readonly credentials = onDemand(() =>
    importAgain(() => import('@client/core/sign-in/credentials-api')).then((m) => m.CredentialsApi),
  );
  private readonly logger = inject(LoggerService);
  private readonly commands: Commands;

  constructor(
    private readonly records: UserRecords,
    private readonly reader: UserReader,
    private readonly generation: Generation,
  ) {
    this.commands = new Commands(generation);
  }

  /** Shows the changes at once. If they are refused, only these fields go back, unless they have changed again. */
  readonly update = async (userId: string, changes: ProfileChanges): Promise<void> => {
    const names = Object.keys(changes) as (keyof ProfileChanges)[];
    const before = this.records.get(userId);
    if (!names.length || !before) {
      this.logger.warn(
        names.length ? '[UsersFacade] User not found for update' : '[UsersFacade] No user fields to update',
      );
      return;
    }
    const belongs = this.generation.ofCommand();
    await this.commands.run({
      show: () => this.records.change(userId, (user) => ({ ...user, ...changes })),
      undo: () =>
        this.records.change(userId, (user) => ({
          ...user,
          ...pick<ProfileChanges>(
            before,
            names.filter((name) => user[name] === changes[name]),
          ),
        })),
      send: () => this.api.updateUser(userId, changes),
      success: 'User updated successfully.',
      failure: 'There was an error updating the user.',
    });
    await this.readAgain(userId, belongs);
  };

  /** Changes the password of the signed-in person, with which they open all their orgs. */
  readonly updatePassword = async (
    _userId: string,
    existingPassword: string,
    newPassword: string,
    onDone?: () => void,
  ): Promise<void> => {
    const orgId = this.auth.currentStytchOrgId();
    const email = this.auth.currentUserEmail();
    if (!orgId || !email) {
      return;
    }
    await this.commands.run({
      send: () => explained(this.credentials.changePassword(orgId, email, existingPassword, newPassword)),
      success: 'Password updated successfully',
      explain: (error) => {
        const { message } = error as Error;
        return error instanceof AuthLockedOutError
          ? message
          : `There was an error updating the password. ${message}`.trim();
      },
    });
    if (onDone) {
      setTimeout(onDone, PASSWORD_FOLLOW_UP_MS);
    }
  };

  /** `imageData` is a data URL. */
  readonly uploadAvatar = async (userId: string, imageData: string, onDone?: () => void): Promise<void> => {
    const belongs = this.generation.ofCommand();
    await this.auth.uploadUserAvatar(userId, imageData);
    await this.readAgain(userId, belongs);
    onDone?.();
  };

  readonly removeAvatar = async (userId: string): Promise<void> => {
    const belongs = this.generation.ofCommand();
    await this.auth.removeUserAvatar(userId);
    await this.readAgain(userId, belongs);
  };

  private async readAgain(userId: string, belongs: () => boolean): Promise<void> {
    if (belongs()) {
      await this.reader.refresh(userId);
    }
  }
}

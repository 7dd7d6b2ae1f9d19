/*
 * Translates socket messages about people into plain values: an update for those who hold copies,
 * a new user record, or the status to show. The functions read and return objects without
 * modifying their arguments, so the result has to be stored or published by the caller.
 */
import { User, UserStatus } from '@common/protocol/people-records';
import { PeopleMessage } from '@common/protocol/people-socket-events';

import { UserUpdate } from '../account-settings-events';

/**
 * The fields of an update that copies of the record also have. Fields that the update leaves out are cleared.
 */
export function userUpdateIn(update: PeopleMessage<'UserUpdated'>): UserUpdate {
  const { userId, firstName, lastName, fullName, photoUrl, photoVersion, jobTitle, nickname } = update;
  const { location, timezone, isGuestUser, email } = update;
  const names = { firstName, lastName, fullName, nickname };
  const profile = { photoUrl, photoVersion, jobTitle, location, timezone, isGuestUser };
  // Without an address in the message the email key is absent, not undefined, so spreading the
  // update over a copy keeps the address it has.
  return { userId, ...names, ...profile, ...(email !== undefined && { email }) };
}

export function withUserUpdate(user: User, update: PeopleMessage<'UserUpdated'>): User {
  const { firstName, lastName, fullName, nickname, photoUrl, photoVersion } = update;
  const { jobTitle, location, timezone, status } = update;
  const names = { firstName, lastName, fullName, nickname };
  const profile = { photoUrl, photoVersion, jobTitle, location, timezone, status };
  // Guest flag and email survive when the message lacks them. The names and profile fields don't:
  // a message with only fullName clears the nickname.
  const isGuestUser = update.isGuestUser ?? user.isGuestUser;
  return { ...user, ...names, ...profile, isGuestUser, email: update.email ?? user.email };
}

/** The status in a message; nothing unless it is active. */
export function statusIn(update: PeopleMessage<'UserStatusUpdated'>): UserStatus | undefined {
  if (update.status !== 'Active') {
    return undefined;
  }
  const { statusId, userId, status, statusText, statusEmoji } = update;
  const { clearAfterDateTime, statusDurationInMinutes, presence } = update;
  const shown = { id: statusId, userId, status, statusText, statusEmoji };
  return { ...shown, clearAfterDateTime, statusDurationInMinutes, presence };
}

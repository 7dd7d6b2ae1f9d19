import { randomUUID } from 'node:crypto';

import type { UserType } from '@common/protocol/people-records';

import { Work } from '../core/work';
import { UserProfile, changeProfile, memberOf, userUpdated } from '../people/users';

/**
 * Makes the user in whose name an app posts. Those of bots can join channels; others only lend their name and
 * face.
 */
export function addBotUser(work: Work, orgId: string, name: string, userType: UserType): string {
  const id = randomUUID();
  const record: UserProfile = {
    ...namesOf(name),
    status: 'active',
    userType,
    roles: [{ role: 'Member' }],
    isGuestUser: false,
    isConnectedUser: false,
  };
  work.context.db.run(
    'INSERT INTO users (id, org_id, record) VALUES (?, ?, ?)',
    id,
    orgId,
    JSON.stringify(record),
  );
  work.publish({ orgId }, { type: 'UsersAdded', userIds: [id] });
  return id;
}

export function changeBotUser(
  work: Work,
  orgId: string,
  userId: string,
  { name, avatarColor }: { readonly name?: string; readonly avatarColor?: number },
): void {
  changeProfile(work.context, userId, {
    ...(name !== undefined && namesOf(name)),
    ...(avatarColor !== undefined && { avatarColor }),
  });
  tellOfBotUser(work, orgId, userId);
}

export const tellOfBotUser = ({ context, publish }: Work, orgId: string, userId: string): void =>
  publish({ orgId }, userUpdated(memberOf(context, orgId, userId)));

const namesOf = (name: string) => ({ firstName: name, lastName: '', fullName: name });

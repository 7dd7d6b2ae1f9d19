import { NameDisplayPreference, Roles, User, UserType } from '@common/protocol/people-records';

/** A user with what the client derives from the record. */
export interface OrgUser extends User {
  /** By the reader's preference: nickname, full name or e-mail address. */
  readonly displayName?: string;
  readonly isOwner: boolean;
  readonly isAdmin: boolean;
}

/** Invited, but not here yet. */
export const isPending = ({ status }: Pick<User, 'status'>) => status === 'pending' || status === 'invited';

/** Whether this is somebody who can look after an org or a place: neither an app nor an open invitation. */
export const hasJoined = (user: Pick<User, 'status' | 'userType'>) =>
  user.userType === UserType.Internal && !isPending(user);

type Named = Pick<User, 'nickname' | 'fullName' | 'email'>;

export function preferredName(
  { nickname, fullName, email }: Named,
  preference: NameDisplayPreference,
): string | undefined {
  return (preference === NameDisplayPreference.Nickname && nickname) || fullName || email;
}

export function decorateUser(user: User, preference: NameDisplayPreference): OrgUser {
  const hasRole = (wanted: Roles) => user.roles?.some(({ role }) => role === wanted) ?? false;
  return {
    ...user,
    displayName: preferredName(user, preference),
    isOwner: hasRole(Roles.OrgOwner),
    isAdmin: hasRole(Roles.OrgAdmin),
  };
}

/** "Tomasz Zieliński (Tomek)". */
export function formatNameWithNickname({ fullName, email, nickname }: Named): string {
  const name = fullName || email || '';
  return nickname ? `${name} (${nickname})` : name;
}

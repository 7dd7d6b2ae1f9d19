import { NameDisplayPreference, Roles, User } from '@client/core/records/people-records';

/** A user with what the client derives from the record. */
export interface OrgUser extends User {
  /** By the reader's preference: nickname, full name or e-mail address. */
  readonly displayName?: string;
  readonly isOwner: boolean;
  readonly isAdmin: boolean;
}

export function decorateUser(user: User, preference: NameDisplayPreference): OrgUser {
  const nickname = preference === NameDisplayPreference.Nickname ? user.nickname : undefined;
  const hasRole = (wanted: Roles) => user.roles?.some(({ role }) => role === wanted) ?? false;
  return {
    ...user,
    displayName: nickname || user.fullName || user.email,
    isOwner: hasRole(Roles.OrgOwner),
    isAdmin: hasRole(Roles.OrgAdmin),
  };
}

/** "Tomasz Zieliński (Tomek)". */
export function formatNameWithNickname({ fullName, email, nickname }: User): string {
  const name = fullName || email || '';
  return nickname ? `${name} (${nickname})` : name;
}

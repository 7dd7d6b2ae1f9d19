import { isOutsider } from './is-outsider';

/** The roles of members in a space or channel, lowest first. Spaces have no moderators. */
export const MEMBER_ROLES = ['Guest', 'Contributor', 'Moderator', 'Administrator', 'Owner'] as const;
export type MemberRole = (typeof MEMBER_ROLES)[number];

export const rankOf = (role: MemberRole): number => MEMBER_ROLES.indexOf(role);

export const highestRole = (roles: readonly MemberRole[]): MemberRole =>
  roles.reduce((best, role) => (rankOf(role) > rankOf(best) ? role : best), 'Guest');

/** The role that somebody starts with in a space or channel. */
export const startingRole = (user: Parameters<typeof isOutsider>[0]) =>
  isOutsider(user) ? 'Guest' : 'Contributor';

/** The role that remains when somebody loses a managing role, whoever takes it. */
export const roleWithout = ({ isConnectedUser }: { readonly isConnectedUser?: boolean }) =>
  isConnectedUser ? 'Guest' : 'Contributor';

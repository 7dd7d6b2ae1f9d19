import { ChatMembership, InternalChat } from '@common/protocol/chat-records';
import { User } from '@common/protocol/people-records';

type UsersById = ReadonlyMap<string, Pick<User, 'fullName' | 'jobTitle'>>;

/** The names of everybody in a direct message. The row itself may show nicknames or be cut off. */
export function getDmDisplayName(
  { memberships = [] }: Pick<InternalChat, 'memberships'>,
  currentUserId: string | undefined,
  usersById: UsersById,
): string {
  const [first] = memberships;
  if (first && memberships.length === 1 && first.user.id === currentUserId) {
    return `${personName(first, usersById)} (you)`;
  }
  const others = memberships.filter(({ user }) => user.id !== currentUserId);
  const names = others.map((member) =>
    member.user.isActive === false ? 'Deleted User' : personName(member, usersById),
  );
  const [only] = others;
  const jobTitle =
    others.length === 1 && only?.user.isActive !== false && usersById.get(only?.user.id ?? '')?.jobTitle;
  return names.join(', ') + (jobTitle ? ` - ${jobTitle}` : '');
}

function personName({ user }: ChatMembership, usersById: UsersById): string {
  const { id, firstName, lastName, email } = user;
  const fullName = firstName && lastName ? `${firstName} ${lastName}` : usersById.get(id)?.fullName;
  return fullName || firstName || email || '';
}

import { ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';
import { UserType } from '@common/protocol/people-records';

/** Whether anybody could answer a call here: apps and deleted people can't. */
export function canAnswer({ type, memberships = [] }: InternalChat, me: string | undefined): boolean {
  const others = memberships.filter(({ user }) => user.id !== me);
  return (
    type !== ChatTypes.Direct ||
    others.length === 0 ||
    others.some(({ user }) => user.isActive !== false && user.userType === UserType.Internal)
  );
}

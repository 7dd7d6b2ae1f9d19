import { isLive } from '@client/chat/store/members/members';
import { ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

/** The ids of everybody whom direct messages show with a name and a face. */
export function directMembers(chats: readonly InternalChat[]): ReadonlySet<string> {
  const direct = chats.filter(({ type }) => type === ChatTypes.Direct);
  const members = direct.flatMap(({ memberships = [] }) => memberships.filter(isLive));
  return new Set(members.map(({ user }) => user.id));
}

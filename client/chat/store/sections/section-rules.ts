import { ConversationKind } from '@client/core/records/chat-enums';
import { ChatSection } from '@client/core/records/chat-records';

type Kind = Pick<ChatSection, 'isDefault' | 'isAppsSection'>;

export const isAppsSection = ({ isAppsSection: isApps }: Pick<Kind, 'isAppsSection'>) => Boolean(isApps);

/** It lists no chats: it shows those that no other section lists. */
export const isCatchAllDefaultSection = (section: Kind) => section.isDefault && !isAppsSection(section);

/** The changed sections when a chat moves; none when both places are catch-all ones. */
export function movedBetween(
  chatId: string,
  from: ChatSection | undefined,
  to: ChatSection | undefined,
): ChatSection[] {
  const changed: ChatSection[] = [];
  if (from && !isCatchAllDefaultSection(from)) {
    changed.push({ ...from, chatIds: from.chatIds.filter((id) => id !== chatId) });
  }
  if (to && !isCatchAllDefaultSection(to)) {
    const chatIds = to.chatIds.includes(chatId) ? to.chatIds : [...to.chatIds, chatId];
    changed.push({ ...to, chatIds });
  }
  return changed;
}

/** Built-in sections go by the client's names. */
export function sectionName({ name, type, ...kind }: Pick<ChatSection, 'name' | 'type'> & Kind): string {
  if (!isCatchAllDefaultSection(kind)) {
    return name;
  }
  return type === ConversationKind.DM ? 'Messages' : 'Channels';
}

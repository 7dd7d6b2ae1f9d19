import { CollectionState, withEach } from '@client/core/facade/collection-state';
import { ConversationKind } from '@client/core/records/chat-enums';
import { ChatSection } from '@client/core/records/chat-records';

type Kind = Pick<ChatSection, 'isDefault' | 'isAppsSection'>;

export const isAppsSection = ({ isAppsSection: isApps }: Pick<Kind, 'isAppsSection'>) => Boolean(isApps);

/** It lists no chats: it shows those that no other section lists. */
export const isCatchAllDefaultSection = (section: Kind) => section.isDefault && !isAppsSection(section);

export type SectionList = CollectionState<ChatSection>;
/** Gives the same list back where there is nothing left to change. */
export type SectionListChange = (sections: SectionList) => SectionList;

/** No chat is listed twice. */
export const chatMovedTo =
  (chatId: string, sectionId: string): SectionListChange =>
  (sections) =>
    withEach(sections, (section) => {
      const isTarget = section.id === sectionId && !isCatchAllDefaultSection(section);
      if (section.chatIds.includes(chatId) === isTarget) {
        return section;
      }
      const others = section.chatIds.filter((id) => id !== chatId);
      return { ...section, chatIds: isTarget ? [...others, chatId] : others };
    });

/** Sections that aren't named keep their order. */
export const sectionsOrdered =
  (sectionIds: readonly string[]): SectionListChange =>
  (sections) =>
    withEach(sections, (section) => {
      const displayOrder = sectionIds.indexOf(section.id);
      return displayOrder < 0 || displayOrder === section.displayOrder
        ? section
        : { ...section, displayOrder };
    });

/** Built-in sections go by the client's names. */
export function sectionName({ name, type, ...kind }: Pick<ChatSection, 'name' | 'type'> & Kind): string {
  if (!isCatchAllDefaultSection(kind)) {
    return name;
  }
  return type === ConversationKind.DM ? 'Messages' : 'Channels';
}

import { CollectionState, withEach, withReplaced } from '@client/core/facade/collection-state';
import { ConversationKind } from '@common/protocol/chat-enums';
import { ChatSection } from '@common/protocol/chat-records';

type Kind = Pick<ChatSection, 'isDefault' | 'isAppsSection'>;

export const isAppsSection = ({ isAppsSection: isApps }: Pick<Kind, 'isAppsSection'>) => Boolean(isApps);

/**
 * Whether this is the default section for everything else. It lists no chats: it shows those that no other
 * section lists.
 */
export const isCatchAllDefaultSection = (section: Kind) => section.isDefault && !isAppsSection(section);

export type SectionList = CollectionState<ChatSection>;
/** Changes the list, or returns the same one if nothing has to change. */
export type SectionListChange = (sections: SectionList) => SectionList;

/** Moves a chat into a section and out of all others. */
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

export const sectionCollapsed =
  (sectionId: string, isCollapsed: boolean): SectionListChange =>
  (sections) =>
    withReplaced(sections, sectionId, (section) =>
      section.isCollapsed === isCollapsed ? section : { ...section, isCollapsed },
    );

/** Orders the given sections; the others keep their places. */
export const sectionsOrdered =
  (sectionIds: readonly string[]): SectionListChange =>
  (sections) =>
    withEach(sections, (section) => {
      const displayOrder = sectionIds.indexOf(section.id);
      return displayOrder < 0 || displayOrder === section.displayOrder
        ? section
        : { ...section, displayOrder };
    });

/** The name of a section. Built-in ones have names of the client's own. */
export function sectionName({ name, type, ...kind }: Pick<ChatSection, 'name' | 'type'> & Kind): string {
  if (!isCatchAllDefaultSection(kind)) {
    return name;
  }
  return type === ConversationKind.DM ? 'Messages' : 'Channels';
}

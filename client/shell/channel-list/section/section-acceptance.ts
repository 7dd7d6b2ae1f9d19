import { ChatSectionUtils } from '@client/chat/screen-state/chat-section-utils';
import { ChatSection } from '@common/protocol/chat-records';

/**
 * Whether a section can take a chat. Built-in sections hold either apps or people; others take everything.
 */
export function canSectionReceive(section: ChatSection | undefined, isAppChat: boolean): boolean {
  if (!section) {
    return true;
  }
  if (ChatSectionUtils.isAppsSection(section)) {
    return isAppChat;
  }
  return !isAppChat || !ChatSectionUtils.isCatchAllDefaultSection(section);
}

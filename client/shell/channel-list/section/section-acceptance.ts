import { ChatSectionUtils } from '@client/chat/state/chat-section-utils';
import { ChatSection } from '@client/core/records/chat-records';

/** Apps and people keep to their own sections; what somebody made themselves takes all. */
export function canSectionReceive(section: ChatSection | undefined, isAppChat: boolean): boolean {
  if (!section) {
    return true;
  }
  if (ChatSectionUtils.isAppsSection(section)) {
    return isAppChat;
  }
  return !isAppChat || !ChatSectionUtils.isCatchAllDefaultSection(section);
}

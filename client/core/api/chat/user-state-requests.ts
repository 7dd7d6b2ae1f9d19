import { withRetry } from '../../http/retry-context';
import { PresenceStatus } from '../../records/chat-enums';
import {
  ChannelNotificationSettings,
  ExternalUnread,
  GlobalHalvioUserSettings,
  GlobalNotificationSettings,
  HalvioUserSettings,
  ReadInformationResponse,
} from '../../records/chat-records';
import { UserPresence } from '../../records/people-records';
import { RecentSearchSummary, SearchFilter, SearchResultsPage } from '../../records/search-records';
import { path } from '../path';
import { ConversationRequests } from './conversation-requests';

const OWN_CHATS = 'v1/orgs/[org]/user/internalchats';
const NOTIFICATIONS = `${OWN_CHATS}/globalNotificationSettings`;
const PRESENCES = 'v1/orgs/[org]/views/internalUserPresences';
const RECENT_SEARCHES = 'v1/orgs/[org]/search/recents';
const GLOBAL_SETTINGS = 'v1/user/halvioSettings';
const ORG_SETTINGS = 'v1/orgs/[org]/user/halvioSettings';

/** The signed-in person's own view of the chat: read marks, notifications, presence, settings, search. */
export abstract class UserStateRequests extends ConversationRequests {
  postUserIsTyping(chatId: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/internalchats/${chatId}/postUserTyping`, null);
  }

  /** An earlier time than before marks the later messages as unread. */
  setLastReadTimestamp(chatId: string, lastReadDateTime: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/internalchats/${chatId}/setLastReadTimestamp`, { lastReadDateTime });
  }

  markChannelAsRead(chatId: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/user/internalchats/${chatId}/markAllRead`, null);
  }

  markAllChannelsAsRead(): Promise<unknown> {
    return this.post(`${OWN_CHATS}/markAllRead`, null);
  }

  getReadInformations(): Promise<ReadInformationResponse[]> {
    return this.get(`${OWN_CHATS}/readinformations`);
  }

  getChannelReadInformations(chatId: string): Promise<ReadInformationResponse> {
    return this.get(path`v1/orgs/[org]/user/internalchats/${chatId}/readinformations`);
  }

  /** One entry for each other org of the person. */
  getAllExternalUnreads(): Promise<ExternalUnread[]> {
    return this.get('v1/orgs/[org]/user/externalUnreads');
  }

  getExternalUnreads(externalOrgId: string): Promise<ExternalUnread> {
    return this.get('v1/orgs/[org]/user/externalUnreads', { params: { externalOrgId } });
  }

  getUserPresence(userId: string): Promise<UserPresence> {
    return this.get(path`v1/orgs/[org]/views/internalUserPresences/${userId}`);
  }

  getUserPresencesByIds(userIds: readonly string[]): Promise<UserPresence[]> {
    return this.post(PRESENCES, { userIds }, { context: withRetry(true) });
  }

  setManualPresence(isActive: boolean, userId: string): Promise<unknown> {
    const presence = isActive ? PresenceStatus.Active : PresenceStatus.Away;
    return this.post(path`v1/orgs/[org]/userInternalManualPresence/users/${userId}`, { userId, presence });
  }

  /** Fails with 404 while the person has chosen nothing for the chat. */
  getNotificationSettingsForChannel(chatId: string): Promise<ChannelNotificationSettings> {
    return this.get(path`v1/orgs/[org]/user/internalchats/${chatId}/notificationSetting`);
  }

  updateNotificationSettingsForChannel(settings: ChannelNotificationSettings): Promise<unknown> {
    const { internalChatId, isSoundMuted, notificationSetting = null } = settings;
    return this.put(path`v1/orgs/[org]/user/internalchats/${internalChatId}/notificationSetting`, {
      isSoundMuted,
      notificationSetting,
    });
  }

  getMutedChannelIds(): Promise<string[]> {
    return this.get(`${OWN_CHATS}/muted`);
  }

  removeAllChannelNotificationOverrides(): Promise<unknown> {
    return this.delete(`${OWN_CHATS}/notificationsettings`);
  }

  getGlobalNotificationSettings(): Promise<GlobalNotificationSettings> {
    return this.get(NOTIFICATIONS);
  }

  /** The hours in the settings are those of the device's time zone. */
  updateGlobalNotificationSettings(settings: GlobalNotificationSettings): Promise<unknown> {
    const timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
    return this.put(NOTIFICATIONS, { ...settings, timezone });
  }

  snoozeGlobalNotifications(snoozeTimeInMinutes: number): Promise<unknown> {
    return this.post(`${NOTIFICATIONS}/snooze`, { snoozeTimeInMinutes });
  }

  resumeGlobalNotifications(): Promise<unknown> {
    return this.post(`${NOTIFICATIONS}/resume`, {});
  }

  getGlobalHalvioUserSettings(): Promise<GlobalHalvioUserSettings> {
    return this.get(GLOBAL_SETTINGS);
  }

  updateGlobalHalvioUserSettings(settings: GlobalHalvioUserSettings): Promise<unknown> {
    return this.put(GLOBAL_SETTINGS, settings);
  }

  getHalvioUserSettings(): Promise<HalvioUserSettings> {
    return this.get(ORG_SETTINGS);
  }

  updateHalvioUserSettings(settings: HalvioUserSettings): Promise<unknown> {
    return this.put(ORG_SETTINGS, settings);
  }

  /** Copies the theme that is saved for this org to the person's other orgs. */
  applyThemeToAllOrgs(): Promise<unknown> {
    return this.post(`${ORG_SETTINGS}/themes/applyToAllOrgs`, null);
  }

  getSearchHistory(
    searchesCount = 5,
    maxFilesCount = 15,
    maxMentionsCount = 10,
  ): Promise<RecentSearchSummary> {
    const params = { searchesCount, maxFilesCount, maxMentionsCount };
    return this.get(`${RECENT_SEARCHES}/summary`, { params });
  }

  clearSearchHistory(): Promise<unknown> {
    return this.delete(RECENT_SEARCHES);
  }

  removeSearchHistoryItem(searchId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/search/recents/${searchId}`);
  }

  searchMessages(filter: SearchFilter): Promise<SearchResultsPage> {
    return this.post('v1/orgs/[org]/search/messages', filter);
  }

  searchFiles(filter: SearchFilter): Promise<SearchResultsPage> {
    return this.post('v1/orgs/[org]/search/files', filter);
  }
}

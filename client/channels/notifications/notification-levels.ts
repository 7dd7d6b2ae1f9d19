import { NotificationSetting } from '@client/core/records/chat-enums';

type Level = NotificationSetting | null | undefined;

/** People choose the same where two levels differ only in direct messages. */
const isMentions = (level: Level) => level === 'MentionsAndDms' || level === 'JustMentions';

export function levelWord(level: Level): string {
  return isMentions(level) ? 'Mentions' : level === 'NoMessages' ? 'Nothing' : 'All new messages';
}

/** As one of the levels that can be chosen for a conversation. */
export function choosableLevel(level: Level): NotificationSetting {
  return isMentions(level) ? 'JustMentions' : level === 'NoMessages' ? level : 'AllMessages';
}

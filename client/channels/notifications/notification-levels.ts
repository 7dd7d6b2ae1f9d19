import { NotificationSetting } from '@common/protocol/chat-enums';

type Level = NotificationSetting | null | undefined;

/** These two levels differ only in direct messages, so they are one choice for a single conversation. */
const isMentions = (level: Level) => level === 'MentionsAndDms' || level === 'JustMentions';

export function levelWord(level: Level): string {
  return isMentions(level) ? 'Mentions' : level === 'NoMessages' ? 'Nothing' : 'All new messages';
}

/** The choice for a conversation that stands for any stored level. */
export function choosableLevel(level: Level): NotificationSetting {
  return isMentions(level) ? 'JustMentions' : level === 'NoMessages' ? level : 'AllMessages';
}

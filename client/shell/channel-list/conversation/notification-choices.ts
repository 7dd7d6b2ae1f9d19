import { NotificationSetting } from '@common/protocol/chat-enums';

/** The choices for the notifications of a chat. "inherit" follows the general setting. */
export type NotificationKey = 'all' | 'mentions' | 'none' | 'inherit';

const KEYS: Partial<Record<NotificationSetting, NotificationKey>> = {
  AllMessages: 'all',
  MentionsAndDms: 'mentions',
  JustMentions: 'mentions',
  NoMessages: 'none',
};

export const notificationKeyOf = (setting: NotificationSetting | null | undefined): NotificationKey =>
  (setting && KEYS[setting]) ?? 'inherit';

const GLOBAL_LABELS: Record<NotificationKey, string> = {
  all: 'All',
  mentions: 'Just Mentions',
  none: 'Nothing',
  inherit: 'Inherit',
};

export interface NotificationChoice {
  readonly key: NotificationKey;
  readonly label: string;
  readonly setting?: NotificationSetting;
}

export function notificationChoices(
  isDirect: boolean,
  globalSetting: NotificationSetting = 'AllMessages',
): readonly NotificationChoice[] {
  const mentions: NotificationChoice = { key: 'mentions', label: 'Just Mentions', setting: 'MentionsAndDms' };
  return [
    { key: 'all', label: 'All', setting: 'AllMessages' },
    ...(isDirect ? [] : [mentions]),
    { key: 'none', label: 'Nothing (muted)', setting: 'NoMessages' },
    { key: 'inherit', label: `Use global default (${GLOBAL_LABELS[notificationKeyOf(globalSetting)]})` },
  ];
}

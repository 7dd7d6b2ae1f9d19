import { TextOf } from '@common/protocol/text-enum';

/** Whole features that the flag service turns on and off, person by person. */
export const FeatureFlag = {
  /** Connections between orgs, and the people who come with them. */
  EnableConnectedHalvio: 'enable-connected-halvio',
  EnableSearch: 'enable-search',
  EnableGuestUsers: 'enable-guest-users',
  EnableConvertGuestUsers: 'enable-convert-guest-users',
  EnableCalls: 'enable-calls',
  EnableCallRooms: 'enable-call-rooms',
  EnableCallVisitors: 'enable-call-visitors',
  EnableCallInvites: 'enable-call-invites',
  EnableTodos: 'enable-todos',
  EnableUserGroups: 'enable-user-groups',
  EnableAdditionalThemes: 'enable-additional-themes',
  EnableMarkdownTablesAndHeadings: 'enable-markdown-tables-and-headings',
  EnableActivity: 'enable-activity',
  EnableFileLibrary: 'enable-file-library',
  /** The desktop app can't update itself: it asks to be installed again. */
  NeedsReInstall: 'needs-re-install',
  EnablePerfLogging: 'enable-perf-logging',
  EnableCallStatsLogging: 'enable-call-stats-logging',
  DisableNativeSpellcheck: 'disable-native-spellcheck',
  EnableIntegrations: 'enable-integrations',
  EnableCustomIntegrations: 'enable-custom-integrations',
  EnableBotIntegrations: 'enable-bot-integrations',
  EnableConnectedApps: 'enable-connected-apps',
  EnableEmojiPacks: 'enable-emoji-packs',
  EnableCustomEmojis: 'enable-custom-emojis',
} as const;
export type FeatureFlag = TextOf<typeof FeatureFlag>;

/** All flags of a person by key; the service may know more of them than the client. */
export type FlagValues = Readonly<Record<string, unknown>>;

export const FlagBusEvents = { FlagsLoaded: 'FlagsLoaded' } as const;

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    FlagsLoaded: FlagValues;
  }
}

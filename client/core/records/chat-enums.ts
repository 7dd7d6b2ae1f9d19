/** Wire enumerations of the chat: a const object for the names, a union of texts for the type. */
export const ChatTypes = {
  Public: 'Public',
  Private: 'Private',
  External: 'External',
  Direct: 'Direct',
  Sms: 'SMS',
  Internal: 'Internal',
  Thread: 'Thread',
} as const;
export type ChatTypes = (typeof ChatTypes)[keyof typeof ChatTypes];

export const ChatStatus = { Open: 'Open', Ended: 'Ended', Archived: 'Archived', Active: 'Active' } as const;
export type ChatStatus = (typeof ChatStatus)[keyof typeof ChatStatus];

export const InternalChatMemberRole = {
  Owner: 'Owner',
  Administrator: 'Administrator',
  Moderator: 'Moderator',
  Contributor: 'Contributor',
  Guest: 'Guest',
} as const;
export type InternalChatMemberRole = (typeof InternalChatMemberRole)[keyof typeof InternalChatMemberRole];

export const SpaceMembershipRole = {
  Owner: 'Owner',
  Administrator: 'Administrator',
  Contributor: 'Contributor',
  Guest: 'Guest',
} as const;
export type SpaceMembershipRole = (typeof SpaceMembershipRole)[keyof typeof SpaceMembershipRole];

export const MessageBlockType = {
  Text: 'TextMessageBlock',
  HalvioCallMessageBlock: 'HalvioCallMessageBlock',
  AnnouncementMessageBlock: 'AnnouncementMessageBlock',
  GiphyMessageBlock: 'GiphyMessageBlock',
  IntegrationCardBlock: 'IntegrationCardBlock',
  CalendarEventBlock: 'CalendarEventBlock',
  CalendarAgendaBlock: 'CalendarAgendaBlock',
} as const;
export type MessageBlockType = (typeof MessageBlockType)[keyof typeof MessageBlockType];

export const CallState = { Idle: 'Idle', InProgress: 'InProgress', Ended: 'Ended' } as const;
export type CallState = (typeof CallState)[keyof typeof CallState];

/** What a section of the left bar holds. */
export const ConversationKind = { Channel: 'Channel', DM: 'Dm' } as const;
export type ConversationKind = (typeof ConversationKind)[keyof typeof ConversationKind];

export const RoleRequestType = {
  SetRoleRequest: 'SetRoleRequest',
  RemoveRoleRequest: 'RemoveRoleRequest',
} as const;
export type RoleRequestType = (typeof RoleRequestType)[keyof typeof RoleRequestType];

export const RequestStatus = { Pending: 'Pending', Approved: 'Approved', Denied: 'Denied' } as const;
export type RequestStatus = (typeof RequestStatus)[keyof typeof RequestStatus];

export const PresenceStatus = { Active: 'Active', Away: 'Away' } as const;
export type PresenceStatus = (typeof PresenceStatus)[keyof typeof PresenceStatus];

/** Who may post, pin or post in threads of a channel. */
export const PostingPermission = {
  Everyone: 'Everyone',
  EveryoneExceptGuests: 'EveryoneExceptGuests',
  AdminsAndModerators: 'AdminsAndModerators',
  AdminsModeratorsAndSpecificUsers: 'AdminsModeratorsAndSpecificUsers',
} as const;
export type PostingPermission = (typeof PostingPermission)[keyof typeof PostingPermission];

/** Who may browse or create the channels of a space. */
export const SpacePermissionGroup = {
  Everyone: 'Everyone',
  EveryoneExceptGuests: 'EveryoneExceptGuests',
  Admins: 'Admins',
  AdminsAndSpecificUsers: 'AdminsAndSpecificUsers',
} as const;
export type SpacePermissionGroup = (typeof SpacePermissionGroup)[keyof typeof SpacePermissionGroup];

export const FileAccessIntent = { View: 'view', Download: 'download', Inline: 'inline' } as const;
export type FileAccessIntent = keyof typeof FileAccessIntent;

export const NotificationSetting = {
  AllMessages: 'AllMessages',
  MentionsAndDms: 'MentionsAndDms',
  JustMentions: 'JustMentions',
  NoMessages: 'NoMessages',
  /** Threads only. */
  SameAsChannel: 'SameAsChannel',
} as const;
export type NotificationSetting = (typeof NotificationSetting)[keyof typeof NotificationSetting];

export const FileUploadStatus = {
  InProgress: 'InProgress',
  Completed: 'Completed',
  InError: 'InError',
} as const;
export type FileUploadStatus = (typeof FileUploadStatus)[keyof typeof FileUploadStatus];

export const PreviewStatus = { None: 'None', Processing: 'Processing', Ready: 'Ready' } as const;
export type PreviewStatus = (typeof PreviewStatus)[keyof typeof PreviewStatus];

export const AnnouncementStatus = { Draft: 'Draft', Published: 'Published', Deleted: 'Deleted' } as const;
export type AnnouncementStatus = (typeof AnnouncementStatus)[keyof typeof AnnouncementStatus];

/** What happened to one of a person's own memberships. */
export const MembershipChange = { Added: 'Added', Removed: 'Removed', RoleChanged: 'RoleChanged' } as const;
export type MembershipChange = (typeof MembershipChange)[keyof typeof MembershipChange];

/** What a pushed notification is about. */
export const PushNotificationType = {
  MessagePosted: 'MessagePosted',
  HalvioCallRinging: 'HalvioCallRinging',
} as const;
export type PushNotificationType = (typeof PushNotificationType)[keyof typeof PushNotificationType];

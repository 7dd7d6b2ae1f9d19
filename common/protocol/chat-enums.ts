import { TextOf, textEnum } from './text-enum';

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
export type ChatTypes = TextOf<typeof ChatTypes>;

export const ChatStatus = textEnum('Open', 'Ended', 'Archived', 'Active');
export type ChatStatus = TextOf<typeof ChatStatus>;

export const InternalChatMemberRole = textEnum('Owner', 'Administrator', 'Moderator', 'Contributor', 'Guest');
export type InternalChatMemberRole = TextOf<typeof InternalChatMemberRole>;

export const SpaceMembershipRole = textEnum('Owner', 'Administrator', 'Contributor', 'Guest');
export type SpaceMembershipRole = TextOf<typeof SpaceMembershipRole>;

export const MessageBlockType = {
  Text: 'TextMessageBlock',
  HalvioCallMessageBlock: 'HalvioCallMessageBlock',
  AnnouncementMessageBlock: 'AnnouncementMessageBlock',
  GiphyMessageBlock: 'GiphyMessageBlock',
  IntegrationCardBlock: 'IntegrationCardBlock',
  CalendarEventBlock: 'CalendarEventBlock',
  CalendarAgendaBlock: 'CalendarAgendaBlock',
} as const;
export type MessageBlockType = TextOf<typeof MessageBlockType>;

export const CallState = textEnum('Idle', 'InProgress', 'Ended');
export type CallState = TextOf<typeof CallState>;

/** What a section of the left bar holds. */
export const ConversationKind = { Channel: 'Channel', DM: 'Dm' } as const;
export type ConversationKind = TextOf<typeof ConversationKind>;

export const RoleRequestType = textEnum('SetRoleRequest', 'RemoveRoleRequest');
export type RoleRequestType = TextOf<typeof RoleRequestType>;

export const RequestStatus = textEnum('Pending', 'Approved', 'Denied');
export type RequestStatus = TextOf<typeof RequestStatus>;

export const PresenceStatus = textEnum('Active', 'Away');
export type PresenceStatus = TextOf<typeof PresenceStatus>;

/** Who may post, pin or post in threads of a channel. */
export const PostingPermission = textEnum(
  'Everyone',
  'EveryoneExceptGuests',
  'AdminsAndModerators',
  'AdminsModeratorsAndSpecificUsers',
);
export type PostingPermission = TextOf<typeof PostingPermission>;

/** Who may browse or create the channels of a space. */
export const SpacePermissionGroup = textEnum(
  'Everyone',
  'EveryoneExceptGuests',
  'Admins',
  'AdminsAndSpecificUsers',
);
export type SpacePermissionGroup = TextOf<typeof SpacePermissionGroup>;

export const FileAccessIntent = { View: 'view', Download: 'download', Inline: 'inline' } as const;
export type FileAccessIntent = keyof typeof FileAccessIntent;

export const NotificationSetting = {
  AllMessages: 'AllMessages',
  MentionsAndDms: 'MentionsAndDms',
  JustMentions: 'JustMentions',
  NoMessages: 'NoMessages',
  /** For threads only. */
  SameAsChannel: 'SameAsChannel',
} as const;
export type NotificationSetting = TextOf<typeof NotificationSetting>;

export const FileUploadStatus = textEnum('InProgress', 'Completed', 'InError');
export type FileUploadStatus = TextOf<typeof FileUploadStatus>;

export const PreviewStatus = textEnum('None', 'Processing', 'Ready');
export type PreviewStatus = TextOf<typeof PreviewStatus>;

export const AnnouncementStatus = textEnum('Draft', 'Published', 'Deleted');
export type AnnouncementStatus = TextOf<typeof AnnouncementStatus>;

/** What happened to one of a person's own memberships. */
export const MembershipChange = textEnum('Added', 'Removed', 'RoleChanged');
export type MembershipChange = TextOf<typeof MembershipChange>;

/** What a pushed notification is about. */
export const PushNotificationType = textEnum('MessagePosted', 'HalvioCallRinging');
export type PushNotificationType = TextOf<typeof PushNotificationType>;

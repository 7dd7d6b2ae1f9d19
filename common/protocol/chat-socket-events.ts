import { ActivityItem, ActivitySummary } from './activity-records';
import {
  ChatTypes,
  ConversationKind,
  InternalChatMemberRole,
  MembershipChange,
  NotificationSetting,
  PreviewStatus,
  PushNotificationType,
  SpaceMembershipRole,
} from './chat-enums';
import {
  Announcement,
  ChatFile,
  ChatMessage,
  GlobalHalvioUserSettings,
  GlobalNotificationSettings,
  HalvioRequest,
  HalvioUserSettings,
  InternalChat,
  MemberPerson,
  MessageBlock,
  ReadInformationResponse,
  Space,
} from './chat-records';
import { TextOf } from './text-enum';

/** The types of the socket messages about chats. */
export const ChatSocketEvent = {
  InternalChatReadInformationUpdated: 'InternalChatReadInformationUpdated',
  InternalChatReadInformationsBulkUpdated: 'InternalChatReadInformationsBulkUpdated',
  DoNotDisturbStarted: 'DoNotDisturbStarted',
  DoNotDisturbEnded: 'DoNotDisturbEnded',
  TeamChatMessageReactionAdded: 'TeamChatMessageReactionAdded',
  TeamChatMessageReactionRemoved: 'TeamChatMessageReactionRemoved',
  InternalChatCreated: 'InternalChatCreated',
  ChatSectionCreated: 'ChatSectionCreated',
  ChatSectionUpdated: 'ChatSectionUpdated',
  ChatSectionRemoved: 'ChatSectionRemoved',
  ChatSectionReordered: 'ChatSectionReordered',
  HalvioChannelMembershipRoleUpdated: 'HalvioChannelMembershipRoleUpdated',
  HalvioChannelMembershipRolesUpdated: 'HalvioChannelMembershipRolesUpdated',
  HalvioChannelUserGroupsChanged: 'HalvioChannelUserGroupsChanged',
  InternalChatArchived: 'InternalChatArchived',
  InternalChatMembersAdded: 'InternalChatMembersAdded',
  InternalChatMembersRemoved: 'InternalChatMembersRemoved',
  InternalChatModeratorStatusUpdated: 'InternalChatModeratorStatusUpdated',
  InternalChatUpdated: 'InternalChatUpdated',
  UserTypingPostedToInternalChat: 'UserTypingPostedToInternalChat',
  GlobalNotificationSettingUpdated: 'GlobalNotificationSettingUpdated',
  ChatNotificationSettingUpdated: 'ChatNotificationSettingUpdated',
  ChatNotificationSettingsRemoved: 'ChatNotificationSettingsRemoved',
  MessagePostedV2: 'MessagePostedV2',
  TeamChatMessageDeleted: 'TeamChatMessageDeleted',
  ActivityUpdated: 'ActivityUpdated',
  ActivityRemoved: 'ActivityRemoved',
  UserActivitySummaryUpdated: 'UserActivitySummaryUpdated',
  SpaceMembersAdded: 'SpaceMembersAdded',
  SpaceMembersRemoved: 'SpaceMembersRemoved',
  SpaceMembershipRoleUpdated: 'SpaceMembershipRoleUpdated',
  SpaceMembershipsChanged: 'SpaceMembershipsChanged',
  SpaceMembershipRolesUpdated: 'SpaceMembershipRolesUpdated',
  SpaceUserGroupsChanged: 'SpaceUserGroupsChanged',
  SpaceUpdated: 'SpaceUpdated',
  SpaceArchived: 'SpaceArchived',
  SpaceRequestCreated: 'HalvioRequestCreated',
  SpaceRequestCompleted: 'HalvioRequestCompleted',
  SpaceRequestDeleted: 'HalvioRequestDeleted',
  PushNotification: 'PushNotification',
  FileUploadCompleted: 'FileUploadCompleted',
  FileUploadError: 'FileUploadError',
  HalvioSettingsUpdated: 'HalvioSettingsUpdated',
  GlobalHalvioUserSettingsUpdated: 'GlobalHalvioUserSettingsUpdated',
  AnnouncementCreated: 'AnnouncementCreated',
  AnnouncementUpdated: 'AnnouncementUpdated',
  AnnouncementFileUploadCompleted: 'AnnouncementFileUploadCompleted',
  AnnouncementFileUploadError: 'AnnouncementFileUploadError',
  AnnouncementFilePreviewStatusUpdated: 'AnnouncementFilePreviewStatusUpdated',
  MessagePinned: 'MessagePinned',
  MessageUnpinned: 'MessageUnpinned',
  MessageAttachmentRemoved: 'MessageAttachmentRemoved',
  MessageAttachmentChanged: 'MessageAttachmentChanged',
  EphemeralMessagePosted: 'EphemeralMessagePosted',
} as const;
export type ChatSocketEvent = TextOf<typeof ChatSocketEvent>;

interface MessageReference {
  readonly chatId: string;
  readonly messageId: string;
}

interface RoleChange<Role> {
  readonly userId: string;
  readonly role: Role;
}

/** A new member. Whoever is new themselves gets only their own record, and reads the rest. */
export type MemberUser<Role = InternalChatMemberRole> = MemberPerson & { readonly role: Role };

/** A request without what the event's name already says. */
type RequestFields = Omit<HalvioRequest, 'id' | 'status'> & { readonly requestId: string };

/** What each of these messages carries beside its type and uuid. */
interface ChatSocketFields {
  InternalChatReadInformationUpdated: ReadInformationResponse & { readonly orgId: string };
  InternalChatReadInformationsBulkUpdated: {
    readonly orgId: string;
    readonly readInformations: readonly (ReadInformationResponse & { readonly chatType: ChatTypes })[];
  };
  DoNotDisturbStarted: { readonly userId: string };
  DoNotDisturbEnded: { readonly userId: string };
  TeamChatMessageReactionAdded: MessageReference & {
    readonly principalUserId: string;
    readonly emoji: string;
    readonly emojiGroupTimestamp?: string;
  };
  TeamChatMessageReactionRemoved: MessageReference & {
    readonly principalUserId: string;
    readonly emoji: string;
  };
  /** Announces threads; new channels and direct messages come as `InternalChatMembersAdded`. */
  InternalChatCreated: { readonly internalChatId: string; readonly chatType: ChatTypes };
  ChatSectionCreated: {
    readonly sectionId: string;
    readonly sectionType: ConversationKind;
    readonly spaceId?: string | null;
    readonly name: string;
    readonly chatIds: readonly string[];
    readonly isCollapsed: boolean;
    readonly displayOrder: number;
    readonly isDefault: boolean;
    readonly isAppsSection?: boolean;
  };
  ChatSectionUpdated: {
    readonly sectionId: string;
    readonly name: string;
    readonly chatIds: readonly string[];
    readonly isCollapsed: boolean;
  };
  ChatSectionRemoved: { readonly sectionId: string };
  ChatSectionReordered: { readonly sectionIds: readonly string[] };
  HalvioChannelMembershipRoleUpdated: RoleChange<InternalChatMemberRole> & { readonly channelId: string };
  HalvioChannelMembershipRolesUpdated: {
    readonly channelId: string;
    readonly roleChanges: readonly RoleChange<InternalChatMemberRole>[];
  };
  HalvioChannelUserGroupsChanged: { readonly channelId: string };
  InternalChatArchived: { readonly internalChatId: string };
  InternalChatMembersAdded: {
    readonly internalChatId: string;
    readonly chatType: ChatTypes;
    readonly users: readonly MemberUser[];
  };
  InternalChatMembersRemoved: { readonly internalChatId: string; readonly userIds: readonly string[] };
  /** Carries every editable field: whoever receives it blanks what is missing. */
  InternalChatUpdated: Pick<InternalChat, EditableChatField> & {
    readonly internalChatId: string;
    readonly chatType: ChatTypes;
  };
  UserTypingPostedToInternalChat: { readonly internalChatId: string; readonly userId: string };
  GlobalNotificationSettingUpdated: GlobalNotificationSettings;
  ChatNotificationSettingUpdated: {
    readonly userId: string;
    readonly internalChatId: string;
    readonly isSoundMuted: boolean;
    readonly notificationSetting?: NotificationSetting | null;
  };
  ChatNotificationSettingsRemoved: unknown;
  MessagePostedV2: { readonly orgId: string; readonly chatType: ChatTypes; readonly message: ChatMessage };
  TeamChatMessageDeleted: MessageReference;
  ActivityUpdated: { readonly orgId: string; readonly item: ActivityItem };
  ActivityRemoved: { readonly orgId: string; readonly id: string; readonly version: number };
  UserActivitySummaryUpdated: ActivitySummary & { readonly orgId: string };
  SpaceMembersAdded: { readonly spaceId: string; readonly users: readonly MemberUser<SpaceMembershipRole>[] };
  SpaceMembersRemoved: { readonly spaceId: string; readonly userIds: readonly string[] };
  SpaceMembershipRoleUpdated: RoleChange<SpaceMembershipRole> & { readonly spaceId: string };
  /** The receiver's own memberships, when several changed at once. */
  SpaceMembershipsChanged: {
    readonly spaces: readonly {
      readonly spaceId: string;
      /** Absent when only channels of the space changed. */
      readonly change?: MembershipChange;
      readonly role?: SpaceMembershipRole;
      readonly channels?: readonly {
        readonly channelId: string;
        readonly change: MembershipChange;
        readonly role?: InternalChatMemberRole;
      }[];
    }[];
  };
  SpaceMembershipRolesUpdated: {
    readonly spaceId: string;
    readonly roleChanges: readonly RoleChange<SpaceMembershipRole>[];
  };
  SpaceUserGroupsChanged: { readonly spaceId: string };
  /** Carries every editable field, like `InternalChatUpdated`. */
  SpaceUpdated: Omit<Space, 'id' | 'rowVersion' | 'memberships' | 'userGroups'> & {
    readonly spaceId: string;
  };
  SpaceArchived: { readonly spaceId: string };
  HalvioRequestCreated: RequestFields;
  HalvioRequestCompleted: Omit<RequestFields, 'recipientCanCompleteRequest'> & Pick<HalvioRequest, 'status'>;
  HalvioRequestDeleted: Pick<RequestFields, 'requestId'> & Partial<RequestFields>;
  PushNotification: {
    readonly notificationType: PushNotificationType;
    readonly chatId: string;
    readonly orgId: string;
    /** The org that the notification belongs to. */
    readonly principalOrgId: string;
    readonly title: string;
    readonly message: string;
    readonly isSoundMuted: boolean;
    readonly additionalProperties: {
      readonly parentChannelId?: string;
      readonly callRoomId?: string;
      readonly halvioCallId?: string;
    };
  };
  FileUploadCompleted: {
    readonly chatId: string;
    readonly chatFileId: string;
    readonly chatFile: ChatFile;
  };
  FileUploadError: { readonly chatId: string; readonly chatFileId: string };
  FilePreviewStatusUpdated: {
    readonly chatFileId: string;
    readonly previewStatus: PreviewStatus;
    readonly chatFile?: ChatFile;
  };
  HalvioSettingsUpdated: HalvioUserSettings;
  GlobalHalvioUserSettingsUpdated: GlobalHalvioUserSettings;
  AnnouncementCreated: { readonly announcement: Announcement };
  AnnouncementUpdated: { readonly announcement: Announcement };
  AnnouncementFileUploadCompleted: {
    readonly announcementFileId: string;
    readonly announcementFile: ChatFile;
  };
  AnnouncementFileUploadError: { readonly announcementFileId: string };
  AnnouncementFilePreviewStatusUpdated: {
    readonly announcementFileId: string;
    readonly previewStatus: PreviewStatus;
  };
  MessagePinned: MessageReference & { readonly pinnedByUserId: string; readonly pinnedDateTime: string };
  MessageUnpinned: MessageReference;
  MessageAttachmentRemoved: MessageReference & { readonly orgId: string; readonly chatFileId: string };
  MessageAttachmentChanged: MessageReference & {
    readonly orgId: string;
    readonly chatFileId: string;
    readonly libraryFileId: string;
  };
  /** A message that only the receiver sees, and that the service never stores. */
  EphemeralMessagePosted: {
    readonly channelId: string;
    readonly text?: string;
    readonly blocks?: readonly MessageBlock[];
    readonly integrationId?: string;
    readonly variant?: string;
  };
}

/** What people may change about a chat after its creation. */
export type EditableChatField =
  | 'name'
  | 'purpose'
  | 'channelColor'
  | 'areReactionsEnabled'
  | 'isMandatory'
  | 'autoMembership'
  | 'groupsThatCanPost'
  | 'userIdsThatCanPost'
  | 'userGroupIdsThatCanPost'
  | 'groupsThatCanPin'
  | 'userIdsThatCanPin'
  | 'userGroupIdsThatCanPin'
  | 'groupsThatCanPostInThreads'
  | 'userIdsThatCanPostInThreads'
  | 'userGroupIdsThatCanPostInThreads';

/** One socket message about chats, told apart by its `type`. */
export type ChatSocketMessage = {
  [Type in keyof ChatSocketFields]: { readonly type: Type } & ChatSocketFields[Type];
}[keyof ChatSocketFields];

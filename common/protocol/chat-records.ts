import {
  AnnouncementStatus,
  CallState,
  ChatStatus,
  ChatTypes,
  ConversationKind,
  FileUploadStatus,
  InternalChatMemberRole,
  MessageBlockType,
  NotificationSetting,
  PostingPermission,
  PreviewStatus,
  RequestStatus,
  RoleRequestType,
  SpaceMembershipRole,
  SpacePermissionGroup,
} from './chat-enums';
import { LibraryFileEntry } from './library-records';
import { User } from './people-records';

/*
 * The records of the chat as the service sends them. Times are ISO 8601 in UTC with milliseconds, so
 * they sort as text.
 */

export interface GroupReference {
  readonly id: string;
  readonly name: string;
}

/** What memberships tell of their people, of whom there can be thousands. The rest is in the users' own records. */
export type MemberPerson = Pick<
  User,
  'id' | 'firstName' | 'lastName' | 'nickname' | 'email' | 'status' | 'isActive' | 'userType'
>;

export interface ChatMembership {
  readonly user: MemberPerson;
  readonly internalChatId: string;
  readonly role: InternalChatMemberRole;
  /** The membership is live only while this is empty. */
  readonly endedDateTime?: string | null;
  readonly viaUserGroups?: readonly GroupReference[];
  /** A role request for this member is open. */
  readonly hasPendingRequest?: boolean;
}

export interface SpaceMembership {
  readonly user: MemberPerson;
  readonly spaceId: string;
  readonly role: SpaceMembershipRole;
  readonly endedDateTime?: string | null;
  readonly viaUserGroups?: readonly GroupReference[];
  readonly hasPendingRequest?: boolean;
}

/** A user group that has access to a chat or space. */
export interface ChatUserGroupGrant extends GroupReference {
  readonly groupType: string;
  /** `null` for people from connected orgs, who aren't told. */
  readonly memberCount: number | null;
  /** The least role that its members have; "Contributor" when absent. */
  readonly role?: InternalChatMemberRole;
}

/** A channel, direct message or thread. */
export interface InternalChat {
  readonly id: string;
  readonly rowVersion?: string;
  readonly orgId: string;
  readonly spaceId?: string;
  readonly type: ChatTypes;
  readonly status: ChatStatus;
  readonly name: string;
  readonly purpose?: string;
  /** Index into the preset colours. */
  readonly channelColor: number;
  /** In threads: the chat and the message that the thread belongs to. */
  readonly parentChannelId?: string;
  readonly parentMessageId?: string;
  readonly createdByUserId?: string;
  readonly createdDateTime?: string;
  readonly archivedDateTime?: string | null;
  readonly areReactionsEnabled?: boolean;
  readonly isMandatory?: boolean;
  readonly autoMembership?: boolean;
  readonly memberships?: readonly ChatMembership[];
  readonly userGroups?: readonly ChatUserGroupGrant[];
  readonly groupsThatCanPost?: PostingPermission;
  readonly userIdsThatCanPost?: readonly string[];
  readonly userGroupIdsThatCanPost?: readonly string[];
  readonly groupsThatCanPin?: PostingPermission;
  readonly userIdsThatCanPin?: readonly string[];
  readonly userGroupIdsThatCanPin?: readonly string[];
  /** `null`: the rule for posting in the channel also holds for its threads. */
  readonly groupsThatCanPostInThreads?: PostingPermission | null;
  readonly userIdsThatCanPostInThreads?: readonly string[];
  readonly userGroupIdsThatCanPostInThreads?: readonly string[];
  readonly latestHalvioCall?: {
    readonly id: string;
    readonly status: CallState;
    readonly latestCallSessionId?: string;
  } | null;
}

export interface Space {
  readonly id: string;
  readonly rowVersion?: string;
  readonly name: string;
  readonly purpose?: string;
  readonly iconEmoji?: string;
  readonly iconColor?: number;
  readonly hasIconImage?: boolean;
  readonly iconImageVersion?: number;
  readonly groupsThatCanBrowsePublicChannels?: SpacePermissionGroup;
  readonly userIdsThatCanBrowsePublicChannels?: readonly string[];
  readonly userGroupIdsThatCanBrowsePublicChannels?: readonly string[];
  readonly groupsThatCanCreateChannels?: SpacePermissionGroup;
  readonly userIdsThatCanCreateChannels?: readonly string[];
  readonly userGroupIdsThatCanCreateChannels?: readonly string[];
  readonly isMandatory?: boolean;
  readonly autoMembership?: boolean;
  readonly memberships?: readonly SpaceMembership[];
  readonly userGroups?: readonly ChatUserGroupGrant[];
}

/** A group of chats in one person's left bar. */
export interface ChatSection {
  readonly id: string;
  readonly rowVersion?: string;
  readonly type: ConversationKind;
  /** Missing for sections of direct messages. */
  readonly spaceId?: string | null;
  readonly name: string;
  readonly chatIds: readonly string[];
  readonly isCollapsed: boolean;
  readonly displayOrder: number;
  /** Whether the section holds every chat that no other one of its space lists. */
  readonly isDefault: boolean;
  readonly isAppsSection?: boolean;
}

export interface MessageBlock {
  /** Set by the client that shows the block. */
  readonly id?: string;
  readonly type: MessageBlockType;
  readonly text?: string;
  readonly isDeleted?: boolean;
  readonly callId?: string;
  readonly callSessionId?: string;
  readonly endedDateTime?: string;
  readonly announcementId?: string;
  /** Integration, calendar and GIF blocks carry content of their own. */
  readonly [field: string]: unknown;
}

/** A file uploaded to a chat. */
export interface ChatFile {
  readonly id: string;
  readonly fileName: string;
  readonly mimeType?: string;
  readonly fileSize?: number;
  readonly thumbnailHeight?: number;
  readonly thumbnailWidth?: number;
  readonly height?: number;
  readonly width?: number;
  readonly videoDurationInSeconds?: number;
  readonly uploadedById?: string;
  readonly uploadStatus?: FileUploadStatus;
  readonly previewStatus?: PreviewStatus;
  readonly hasThumbnail?: boolean;
  readonly createdDateTime?: string;
  /** Whether the file belongs to an announcement, which alone can change it. */
  readonly isAnnouncementFile?: boolean;
}

/** The same file as a message shows it. */
export interface MessageAttachment extends Omit<ChatFile, 'id'> {
  readonly chatFileId: string;
  readonly displayOrder?: number;
  /** Set if the attachment links to a file of the org's library. */
  readonly libraryFileId?: string;
  readonly libraryFile?: LibraryFileEntry;
}

export interface MessageReaction {
  /** Short code in colons, with its skin tone if it has one. */
  readonly emoji: string;
  readonly userIds: readonly string[];
  /** When the first reaction with this base emoji was added: chips are ordered by it. */
  readonly emojiGroupTimestamp?: string;
}

export interface Announcement {
  readonly id: string;
  readonly rowVersion?: string;
  readonly body: readonly MessageBlock[];
  readonly attachments?: readonly MessageAttachment[];
  readonly status: AnnouncementStatus;
  /** This field and those below only reach the people who write announcements. */
  readonly name?: string;
  readonly sendToPrimaryUsersOnly?: boolean;
  readonly createdDateTime?: string;
  readonly publishedDateTime?: string;
  readonly createdByUser?: AnnouncementAuthor;
}

export type AnnouncementAuthor = Pick<
  User,
  'id' | 'fullName' | 'email' | 'photoUrl' | 'photoVersion' | 'avatarColor'
>;

export interface ChatMessage {
  readonly id: string;
  readonly rowVersion?: string;
  readonly chatId: string;
  /** Absent on messages of bots and on placeholders. */
  readonly userId?: string;
  readonly body: readonly MessageBlock[];
  readonly createdDateTime: string;
  readonly editedDateTime?: string | null;
  readonly deletedDateTime?: string | null;
  readonly replyToMessageId?: string | null;
  readonly childThreadId?: string | null;
  readonly attachments?: readonly MessageAttachment[];
  readonly fileIds?: readonly string[];
  readonly reactions?: readonly MessageReaction[];
  readonly pinnedByUserId?: string | null;
  readonly pinnedDateTime?: string | null;
  readonly isBotMessage?: boolean;
  readonly integrationId?: string | null;
  readonly announcements?: readonly Announcement[];
}

/** What one person has read of one chat, as the service sends it. */
export interface ReadInformationResponse {
  readonly internalChatId: string;
  readonly parentChannelId?: string | null;
  readonly lastReadDateTime: string;
  readonly unreadMessageCount?: number;
  readonly unreadMentionCount?: number;
}

export interface ExternalUnread {
  readonly orgId: string;
  readonly unreadMessages: number;
  readonly unreadMentions: number;
}

export interface ChatThreadSummary {
  readonly id: string;
  readonly name: string;
  readonly createdDateTime: string;
  readonly lastMessage?: ChatMessage;
  readonly participants: readonly string[];
}

export interface ChannelNotificationSettings {
  readonly userId: string;
  readonly internalChatId: string;
  readonly isSoundMuted?: boolean;
  /** If this is missing, the global level holds. */
  readonly notificationSetting?: NotificationSetting | null;
}

/** A span of one weekday in which notifications are delivered. */
export interface NotificationHoursEntry {
  readonly dayOfWeek: 'Monday' | 'Tuesday' | 'Wednesday' | 'Thursday' | 'Friday' | 'Saturday' | 'Sunday';
  /** HH:MM */
  readonly startTime: string;
  /** HH:MM, or 24:00 for the end of the day. */
  readonly endTime: string;
}

export interface GlobalNotificationSettings {
  readonly isSoundMuted?: boolean;
  readonly notificationSetting?: NotificationSetting;
  /** Null while notifications are delivered around the clock. */
  readonly notificationHours?: readonly NotificationHoursEntry[] | null;
  readonly timezone?: string;
  /** Whether notifications are held back now, until `nextEndTimeUtc`. */
  readonly isDndActive?: boolean;
  readonly nextEndTimeUtc?: string | null;
}

/** What a person chose in one org. */
export interface HalvioUserSettings {
  readonly halvioOrientation?: string;
  readonly halvioOrder?: readonly { readonly spaceId: string; readonly displayOrder: number }[];
  /** Begins with a capital letter. */
  readonly themeFamily?: string;
  readonly themeMode?: 'Light' | 'Dark' | 'System';
}

export interface CallSoundConfig {
  /** The number of the ringtone; 0 is silent. */
  readonly callRingtone: number;
  readonly callEndEnabled: boolean;
  readonly cameraToggleEnabled: boolean;
  readonly muteToggleEnabled: boolean;
  readonly participantJoinedEnabled: boolean;
  readonly participantLeftEnabled: boolean;
  readonly raiseHandEnabled: boolean;
  readonly reactionEnabled: boolean;
  readonly screenshareToggleEnabled: boolean;
  readonly outgoingRingtoneEnabled: boolean;
  readonly aloneInCallEnabled: boolean;
}

/** What a person chose for all their orgs. */
export interface GlobalHalvioUserSettings {
  readonly callUserSettings?: {
    readonly desktopSoundConfig: CallSoundConfig;
    readonly mobileSoundConfig: CallSoundConfig;
  };
}

/** A member asks the admins of a space or channel to set or remove a role. */
export interface HalvioRequest {
  readonly id: string;
  readonly spaceId?: string;
  readonly channelId?: string;
  readonly request: {
    readonly type: RoleRequestType;
    readonly requestedRole?: string;
    readonly currentRole?: string;
    readonly targetUserId: string;
  };
  /** What the request's card shows of the space and channel, also to people who can't see them. */
  readonly spaceView?: Pick<Space, 'name' | 'iconEmoji' | 'iconColor' | 'hasIconImage' | 'iconImageVersion'>;
  readonly channelView?: Pick<InternalChat, 'name' | 'type' | 'channelColor'>;
  readonly requestedByUserId: string;
  readonly requestedDateTime: string;
  readonly status: RequestStatus;
  readonly recipientCanCompleteRequest?: boolean;
}

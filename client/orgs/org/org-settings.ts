/*
 * Takes four groups of settings out of an org's record and fills in what the record lacks, so that
 * callers get objects without gaps.
 */
import { CallRoomCreatorGroup, EmojiUploadGroup, Org } from '@common/protocol/people-records';

/*
 * Settings of who may do what in an org, with their defaults. The lists of ids count only beside "specific
 * users".
 */

const OWNERS_AND_ADMINS = [CallRoomCreatorGroup.OrgOwners, CallRoomCreatorGroup.OrgAdmins];

/**
 * Has no default group: if the record names nobody, all three lists are empty.
 */
export function forceNotificationSettingsOf(org: Org) {
  return {
    forceNotificationUserGroups: org.forceNotificationUserGroups ?? [],
    forceNotificationUserIds: org.forceNotificationUserIds ?? [],
    forceNotificationUserGroupIds: org.forceNotificationUserGroupIds ?? [],
  };
}

/**
 * `??` replaces just `null` and `undefined`. A missing list of groups becomes owners and admins,
 * while a stored `[]` stays `[]`.
 */
export function callRoomCreatorSettingsOf(org: Org) {
  return {
    callRoomCreatorGroups: org.callRoomCreatorGroups ?? OWNERS_AND_ADMINS,
    callRoomCreatorUserIds: org.callRoomCreatorUserIds ?? [],
    callRoomCreatorUserGroupIds: org.callRoomCreatorUserGroupIds ?? [],
  };
}

export function fileLibraryManagerSettingsOf(org: Org) {
  return {
    fileLibraryManagerGroups: org.fileLibraryManagerGroups ?? OWNERS_AND_ADMINS,
    fileLibraryManagerUserIds: org.fileLibraryManagerUserIds ?? [],
    fileLibraryManagerUserGroupIds: org.fileLibraryManagerUserGroupIds ?? [],
  };
}

/**
 * The default here is a single value, not a list as for call rooms and the file library.
 */
export function emojiUploadSettingsOf(org: Org) {
  return {
    groupsThatCanUploadEmojis: org.groupsThatCanUploadEmojis ?? EmojiUploadGroup.OrgOwnersAdminsOnly,
    userIdsThatCanUploadEmojis: org.userIdsThatCanUploadEmojis ?? [],
    userGroupIdsThatCanUploadEmojis: org.userGroupIdsThatCanUploadEmojis ?? [],
  };
}

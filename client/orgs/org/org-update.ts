import { fallbackAvatarKey, invalidateAvatarImage } from '@client/core/notifications/org-image';
import { Org } from '@common/protocol/people-records';
import { PeopleMessage } from '@common/protocol/people-socket-events';

type OrgUpdate = PeopleMessage<'OrgUpdated'>;

/** These are removed if the update doesn't contain them. */
const REPLACED = [
  'name',
  'logoUrl',
  'logoVersion',
  'forceNotificationUserGroups',
  'groupsThatCanUploadEmojis',
  'userIdsThatCanUploadEmojis',
] as const satisfies (keyof Org)[];

/** These are kept if the update doesn't contain them or has `null`. */
const KEPT_FOR_NULL = [
  'titlesInChatDisplay',
  'profileFieldEditPolicy',
  'callRoomCreatorGroups',
  'callRoomCreatorUserIds',
  'fileLibraryManagerGroups',
  'fileLibraryManagerUserIds',
  'fileLibraryManagerUserGroupIds',
] as const satisfies (keyof Org)[];

/** These are kept if the update doesn't contain them; `null` is a value. */
const KEPT_WHEN_MISSING = [
  'forceNotificationUserGroupIds',
  'userGroupIdsThatCanUploadEmojis',
  'callRoomCreatorUserGroupIds',
] as const satisfies (keyof Org)[];

export function withOrgUpdate(org: Org, update: OrgUpdate): Org {
  const taken = [
    ...REPLACED,
    ...KEPT_FOR_NULL.filter((field) => (update[field] ?? null) !== null),
    ...KEPT_WHEN_MISSING.filter((field) => update[field] !== undefined),
  ];
  return {
    ...org,
    ...Object.fromEntries(taken.map((field) => [field, update[field]])),
    forceNotificationUserIds: update.forceNotificationUserIds ?? [],
  };
}

/** Drops the drawn pictures of an org that desktop notifications use, if the update changes them. */
export function forgetOutdatedPictures(org: Org, update: OrgUpdate): void {
  if (org.logoUrl && org.logoUrl !== update.logoUrl) {
    invalidateAvatarImage(org.logoUrl);
  }
  if (org.name !== update.name) {
    invalidateAvatarImage(fallbackAvatarKey(org.avatarColor ?? 1, org.name));
  }
}

import { fallbackAvatarKey, invalidateAvatarImage } from '@client/core/notifications/org-image';
import { Org } from '@client/core/records/people-records';
import { PeopleMessage } from '@client/core/records/people-socket-events';

type OrgUpdate = PeopleMessage<'OrgUpdated'>;

/** Gone when the update doesn't name them. */
const REPLACED = [
  'name',
  'logoUrl',
  'logoVersion',
  'forceNotificationUserGroups',
  'groupsThatCanUploadEmojis',
  'userIdsThatCanUploadEmojis',
] as const satisfies (keyof Org)[];

/** Kept when the update doesn't name them or says null. */
const KEPT_FOR_NULL = [
  'titlesInChatDisplay',
  'profileFieldEditPolicy',
  'callRoomCreatorGroups',
  'callRoomCreatorUserIds',
  'fileLibraryManagerGroups',
  'fileLibraryManagerUserIds',
  'fileLibraryManagerUserGroupIds',
] as const satisfies (keyof Org)[];

/** Kept when the update doesn't name them; null is a value. */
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

/** Desktop notifications keep a drawn picture of each org. */
export function forgetOutdatedPictures(org: Org, update: OrgUpdate): void {
  if (org.logoUrl && org.logoUrl !== update.logoUrl) {
    invalidateAvatarImage(org.logoUrl);
  }
  if (org.name !== update.name) {
    invalidateAvatarImage(fallbackAvatarKey(org.avatarColor ?? 1, org.name));
  }
}

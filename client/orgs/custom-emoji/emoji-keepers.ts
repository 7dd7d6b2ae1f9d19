import { EmojiUploadGroup } from '@client/core/records/people-records';

/** Whom the org lets manage its emoji. */
export interface EmojiUploadSettings {
  readonly groupsThatCanUploadEmojis: EmojiUploadGroup;
  readonly userIdsThatCanUploadEmojis: readonly string[];
  readonly userGroupIdsThatCanUploadEmojis: readonly string[];
}

export interface EmojiKeeperCandidate {
  readonly userId: string | undefined;
  readonly groupIds: ReadonlySet<string>;
  readonly isOwnerOrAdmin: boolean;
}

export function mayManageEmojis(
  settings: EmojiUploadSettings | undefined,
  { userId, groupIds, isOwnerOrAdmin }: EmojiKeeperCandidate,
): boolean {
  switch (settings?.groupsThatCanUploadEmojis) {
    case EmojiUploadGroup.Everyone:
      return true;
    case EmojiUploadGroup.OrgOwnersAdminsOnly:
      return isOwnerOrAdmin;
    case EmojiUploadGroup.OrgOwnersAdminsAndSpecificUsers:
      return (
        isOwnerOrAdmin ||
        settings.userIdsThatCanUploadEmojis.some((id) => id === userId) ||
        settings.userGroupIdsThatCanUploadEmojis.some((id) => groupIds.has(id))
      );
    default:
      return false;
  }
}

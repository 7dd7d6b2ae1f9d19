/*
 * Decides from an org's settings whether a person may manage its emoji. It is a pure function, so
 * a computed signal can call it freely.
 */
import { isAllowedMember } from '@common/people/is-allowed-member';
import { EmojiUploadGroup } from '@common/protocol/people-records';

/** Who may manage the emoji of an org. */
export interface EmojiUploadSettings {
  readonly groupsThatCanUploadEmojis: EmojiUploadGroup;
  /**
   * This list and the next count just for OrgOwnersAdminsAndSpecificUsers; other choices ignore
   * them.
   */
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
        isAllowedMember(
          userId,
          groupIds,
          settings.userIdsThatCanUploadEmojis,
          settings.userGroupIdsThatCanUploadEmojis,
        )
      );
    default:
      // Settings that haven't loaded yet end here too, so the right is withheld until they are
      // known.
      return false;
  }
}

import { Lock_Outline } from '@client/ui-kit/icons/generated/Lock_Outline';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';

import { AudienceEntry, audienceEntryKey } from './audience-entry';

/** How an entry shows in a picker. Its id is the entry's key. */
export function audienceMentionMatch(entry: AudienceEntry): MentionMatch {
  const { name, description, isHidden, svgIcon, svgIconClass, avatarUrl, avatarColor, avatarShape } = entry;
  const { isGuestUser, isConnectedUser, statusSvg } = entry;
  return {
    id: audienceEntryKey(entry),
    value: name,
    secondaryValue: description,
    svgIcon: isHidden ? Lock_Outline : svgIcon,
    svgIconClass,
    avatarUrl,
    avatarColor,
    avatarShape,
    isGuestUser,
    isConnectedUser,
    statusSvg,
  };
}

import type { Icon } from '../icons/icon';

/** How a person, group, channel or app shows as a suggestion or inside a text. */
export interface MentionMatch {
  readonly id?: string | null;
  readonly value?: string | null;
  readonly avatarUrl?: string;
  /** The name whose initial replaces a missing picture, if that isn't `value`. */
  readonly avatarName?: string;
  /** Number of a colour scheme, or of a preset colour for an icon. */
  readonly avatarColor?: number;
  readonly avatarShape?: string;
  readonly svgIcon?: Icon | '';
  readonly svgIconClass?: string;
  readonly additionalClass?: string;
  /** Shown in place of `value`. */
  readonly listItemDisplay?: string;
  readonly listItemDescription?: string;
  readonly statusSvg?: Icon | '';
  readonly isConnectedUser?: boolean;
  readonly isGuestUser?: boolean;
  readonly secondaryValue?: string;
  readonly isApp?: boolean;
}

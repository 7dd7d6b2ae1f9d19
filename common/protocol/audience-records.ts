import { TextOf, textEnum } from './text-enum';

/** The kinds of members that an audience is made of, in the order in which they are listed everywhere. */
export const AudienceEntryKind = textEnum('Space', 'Channel', 'UserGroup', 'User');
export type AudienceEntryKind = TextOf<typeof AudienceEntryKind>;

/** A member of a stored audience that the reader may see. */
export interface NamedAudienceMember {
  readonly kind: AudienceEntryKind;
  readonly id: string;
  readonly name: string;
  /** The space of a channel. */
  readonly spaceName?: string;
}

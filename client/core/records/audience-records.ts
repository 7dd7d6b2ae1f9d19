/** The kinds of members that an audience is made of, in the order in which they are listed everywhere. */
export const AudienceEntryKind = {
  Space: 'Space',
  Channel: 'Channel',
  UserGroup: 'UserGroup',
  User: 'User',
} as const;
export type AudienceEntryKind = (typeof AudienceEntryKind)[keyof typeof AudienceEntryKind];

/** A member of a stored audience that the reader may see. */
export interface NamedAudienceMember {
  readonly kind: AudienceEntryKind;
  readonly id: string;
  readonly name: string;
  /** Of a channel. */
  readonly spaceName?: string;
}

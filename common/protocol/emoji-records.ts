/** An emoji of the org. Messages name it ":name:". */
export interface CustomEmojiRecord {
  /** Missing for the emoji of a pack. */
  readonly id?: string;
  readonly name: string;
  readonly keywords?: readonly string[];
  /** Older messages go on using these. */
  readonly formerNames?: readonly string[];
  /** A data URL, where the answer brings the image itself. */
  readonly imageData?: string;
  readonly imageUrl?: string;
  readonly createdByUserId?: string | null;
}

export interface NewCustomEmoji {
  readonly name: string;
  readonly keywords?: readonly string[];
  readonly imageData: string;
}

export interface PackEmoji {
  readonly name: string;
  readonly imageUrl?: string;
}

/** The emoji that the org has of one pack. */
export interface EmojiPackDefinition {
  readonly id: string;
  readonly emojis?: readonly PackEmoji[];
}

/** A pack that every org may switch on. */
export interface EmojiPack {
  readonly id: string;
  readonly name: string;
  readonly description?: string;
  readonly emojiCount?: number;
  readonly emojis?: readonly PackEmoji[];
  readonly thumbnailUrl?: string;
}

/** A pack that the org has switched on. */
export interface OrgEmojiPack {
  readonly packId: string;
  readonly packName: string;
  readonly thumbnailUrl: string;
  readonly enabledAt: string;
  readonly enabledByUserId: string;
}

/** What each socket message about emoji carries beside its type. */
interface EmojiSocketFields {
  OrgCustomEmojiCreated: { readonly emojiId: string };
  OrgCustomEmojiUpdated: { readonly emojiId: string };
  OrgCustomEmojiDeleted: { readonly emojiId: string };
  OrgEmojiPackEnabled: object;
  OrgEmojiPackDisabled: object;
  EmojiPackUpdated: { readonly packId: string };
  EmojiPackDeleted: { readonly packId: string };
}

export type EmojiSocketMessage = {
  [Type in keyof EmojiSocketFields]: { readonly type: Type } & EmojiSocketFields[Type];
}[keyof EmojiSocketFields];

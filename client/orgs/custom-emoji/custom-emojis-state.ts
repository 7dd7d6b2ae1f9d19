import { withoutKey } from '@client/core/utils/without-key';
import { CustomEmoji } from '@client/ui-kit/emoji/emoji-record';
import {
  CustomEmojiRecord,
  EmojiPack,
  EmojiPackDefinition,
  OrgEmojiPack,
  PackEmoji,
} from '@common/protocol/emoji-records';

export interface CustomEmojisState {
  /** The org's emoji. Where the service sent an image, `imageUrl` contains it. */
  readonly customEmojis: readonly CustomEmojiRecord[];
  readonly emojiPackDefinitions: readonly EmojiPackDefinition[];
  readonly emojiPacksCatalog: readonly EmojiPack[];
  readonly orgEmojiPacks: readonly OrgEmojiPack[];
  /** The emoji of the packs that somebody has looked into, by pack id. */
  readonly packEmojiImages: ReadonlyMap<string, readonly PackEmoji[]>;
  /** True once the first load of the emoji has ended, even if it failed. */
  readonly loaded: boolean;
}

export const initialCustomEmojisState: CustomEmojisState = {
  customEmojis: [],
  emojiPackDefinitions: [],
  emojiPacksCatalog: [],
  orgEmojiPacks: [],
  packEmojiImages: new Map(),
  loaded: false,
};

/** A change of the state by an event or a command. */
export type EmojisChange = (state: CustomEmojisState) => Partial<CustomEmojisState>;

export function withImage(emoji: CustomEmojiRecord): CustomEmojiRecord {
  return { ...emoji, imageUrl: emoji.imageData ?? emoji.imageUrl };
}

/** Adds or replaces an emoji that was read; a known one keeps its place. */
export function emojiRead(emoji: CustomEmojiRecord): EmojisChange {
  return ({ customEmojis }) => ({
    customEmojis: customEmojis.some(({ id }) => id === emoji.id)
      ? customEmojis.map((known) => (known.id === emoji.id ? emoji : known))
      : [...customEmojis, emoji],
  });
}

export function emojiRemoved(emojiId: string): EmojisChange {
  return ({ customEmojis }) => ({ customEmojis: customEmojis.filter(({ id }) => id !== emojiId) });
}

export function packEnabled(packId: string, enabledAt: string): EmojisChange {
  return ({ orgEmojiPacks, emojiPacksCatalog }) => {
    const pack = emojiPacksCatalog.find(({ id }) => id === packId);
    const enabled: OrgEmojiPack = {
      packId,
      packName: pack?.name ?? '',
      thumbnailUrl: pack?.thumbnailUrl ?? '',
      enabledAt,
      enabledByUserId: '',
    };
    return { orgEmojiPacks: [...orgEmojiPacks.filter((one) => one.packId !== packId), enabled] };
  };
}

export function packDisabled(packId: string): EmojisChange {
  return ({ orgEmojiPacks }) => ({ orgEmojiPacks: orgEmojiPacks.filter((one) => one.packId !== packId) });
}

export function packDeleted(packId: string): EmojisChange {
  return ({ emojiPacksCatalog, packEmojiImages }) => ({
    emojiPacksCatalog: emojiPacksCatalog.filter(({ id }) => id !== packId),
    packEmojiImages: withoutKey(packEmojiImages, packId),
  });
}

/** The emoji once more under each of the names that they had before. */
export const formerEmojis = (emojis: readonly CustomEmojiRecord[]): readonly CustomEmoji[] =>
  emojis.flatMap(({ name: currentName, formerNames = [], imageUrl }) =>
    formerNames.map((name) => ({ name, imageUrl, currentName })),
  );

/** Emoji by pack id: those that the org has of the pack, or all of them once somebody has opened it. */
export function emojisOfPacks({
  customEmojis,
  emojiPackDefinitions,
  packEmojiImages,
}: Pick<CustomEmojisState, 'customEmojis' | 'emojiPackDefinitions' | 'packEmojiImages'>): ReadonlyMap<
  string,
  readonly PackEmoji[]
> {
  const images = new Map(customEmojis.map(({ name, imageUrl }) => [name, imageUrl]));
  const ofDefinitions = emojiPackDefinitions.map(
    ({ id, emojis = [] }) =>
      [
        id,
        emojis.map((emoji) => ({ ...emoji, imageUrl: images.get(emoji.name) ?? emoji.imageUrl })),
      ] as const,
  );
  return new Map<string, readonly PackEmoji[]>([...ofDefinitions, ...packEmojiImages]);
}

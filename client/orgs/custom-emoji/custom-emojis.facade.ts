/*
 * Keeps the org's custom emoji in a signal store and derives from it the look-ups, the rights and
 * the loading states that views read. Loaders read through the API and write into the state with
 * patchState, and the computed signals follow. Socket events and the user's own commands lead back
 * to the same loaders, so a change made elsewhere arrives as one made here does. Emoji packs are
 * handed to EmojiPacks, which shares this state and generation and calls back to reload the emoji.
 * Loading starts by itself once there is an org and no second factor is lacking.
 */
import { DOCUMENT, Service, computed, effect, inject, untracked } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Commands } from '@client/core/facade/commands';
import { ResponseHeaderUtils } from '@client/core/http/response-header-utils';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { ServerEvents } from '@client/core/socket/server-events';
import { CustomEmoji, CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';
import { CustomEmojiRecord, EmojiPackDefinition, NewCustomEmoji } from '@common/protocol/emoji-records';

import { CurrentUserGroupsFacade } from '../groups/current-user-groups.facade';
import { OrgsFacade } from '../org/orgs.facade';
import { writeCustomEmojiStyles } from './custom-emoji-styles';
import { CustomEmojisApi } from './custom-emojis-api';
import {
  CustomEmojisState,
  emojiRead,
  emojiRemoved,
  emojisOfPacks,
  formerEmojis,
  initialCustomEmojisState,
  withImage,
} from './custom-emojis-state';
import { mayManageEmojis } from './emoji-keepers';
import { EmojiPacks } from './emoji-packs';

/**
 * Both the size of a page and the step of skip in readEmojis(), so that pages neither overlap nor
 * leave gaps.
 */
const PAGE_SIZE = 30;

/** The org's own emoji, which every view that shows emoji reads, and the packs that it can switch on. */
@Service()
export class CustomEmojisFacade extends BaseFacade<CustomEmojisState> {
  private readonly api = inject(CustomEmojisApi);
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly groups = inject(CurrentUserGroupsFacade);

  /**
   * Has to stay above the fields that alias its signals: initialisers run from top to bottom, and
   * those read it at once.
   */
  readonly state = this.initState(initialCustomEmojisState);

  readonly customEmojis = this.state.customEmojis;
  readonly emojiPacksCatalog = this.state.emojiPacksCatalog;
  readonly orgEmojiPacks = this.state.orgEmojiPacks;
  readonly loaded = this.state.loaded;

  /** The org's emoji as look-up and search need them. */
  readonly packEmojis = computed<readonly CustomEmoji[]>(() =>
    this.customEmojis().map(({ name, keywords, imageUrl }) => ({ name, keywords, imageUrl })),
  );
  /** The emoji for the picker's own category. */
  readonly emojiMartCustom = this.packEmojis;
  /** Everything that names in texts mean, former names included. */
  readonly customEmojiMap = computed<CustomEmojiMap>(
    () => new Map([...formerEmojis(this.customEmojis()), ...this.packEmojis()].map((one) => [one.name, one])),
  );
  readonly enabledPackIds = computed(
    (): ReadonlySet<string> => new Set(this.orgEmojiPacks().map(({ packId }) => packId)),
  );
  readonly emojiPackEmojisMap = computed(() =>
    emojisOfPacks({
      customEmojis: this.customEmojis(),
      emojiPackDefinitions: this.state.emojiPackDefinitions(),
      packEmojiImages: this.state.packEmojiImages(),
    }),
  );
  /**
   * Depends on three facades, so the answer changes by itself when the settings, the person or
   * their groups load late or change.
   */
  readonly canManageEmojis = computed(() =>
    mayManageEmojis(this.orgs.emojiUploadSettings(), {
      userId: this.auth.currentUserId(),
      groupIds: this.groups.groupIds(),
      isOwnerOrAdmin: this.auth.currentUserIsOwnerOrAdmin(),
    }),
  );

  private readonly commands = new Commands(this.generation);
  private readonly emojis = this.loader<string, readonly CustomEmojiRecord[]>({
    read: () => this.readEmojis(),
    write: (customEmojis) => patchState(this.state, { customEmojis }),
    failure: 'Failed to load emojis',
    // Reports the same state field that write fills, so the loader and the views share one copy of
    // the list.
    held: () => this.customEmojis(),
    isShown: () => true,
  });
  readonly loadingCustomEmojis = computed(() => this.emojis.status() === 'loading');
  readonly emojisStatus = computed(() => this.emojis.status());

  /** Reads a single emoji after an event about it. */
  private readonly single = this.loader<string, CustomEmojiRecord>({
    // The loader passes its key as a tuple; the default merely satisfies the type, as refresh() is
    // given an id.
    read: ([emojiId = '']) => this.readEmoji(emojiId),
    write: (emoji) => patchState(this.state, emojiRead(emoji)),
    held: (emojiId) => this.find(emojiId),
    // If the one emoji is refused, the whole list is read again, which settles whether it still
    // exists.
    onRefusal: () => void this.emojis.refresh(),
    mostKeys: 1,
  });

  private readonly definitions = this.loader<string, readonly EmojiPackDefinition[]>({
    read: () => this.api.getOrgEmojis(),
    write: (emojiPackDefinitions) => patchState(this.state, { emojiPackDefinitions }),
    isShown: () => true,
  });

  /**
   * Built in an initialiser because EmojiPacks calls inject(), which needs an injection context.
   * The reload is passed as a closure, so it looks up the loaders when it is called.
   */
  private readonly packs = new EmojiPacks(this.state, this.generation, () => this.reload());
  readonly packsCatalogStatus = this.packs.catalogStatus;
  readonly loadingPackEmojiImages = this.packs.loadingImages;

  constructor() {
    super();
    const readAgain = ({ emojiId }: { readonly emojiId: string }) => this.single.refresh(emojiId);
    // Switching a pack changes both which packs are on and which emoji the org has, so the two are
    // read side by side.
    const packsChanged = () => Promise.all([this.packs.loadEnabled(), this.reload()]);
    inject(ServerEvents).on({
      OrgCustomEmojiCreated: readAgain,
      OrgCustomEmojiUpdated: readAgain,
      OrgCustomEmojiDeleted: ({ emojiId }) => this.remove(emojiId),
      OrgEmojiPackEnabled: packsChanged,
      OrgEmojiPackDisabled: packsChanged,
      EmojiPackUpdated: ({ packId }) => this.packs.onUpdated(packId),
      EmojiPackDeleted: ({ packId }) => this.packs.onDeleted(packId),
    });
    // Runs again when the org or the state of the second factor changes. Loading is untracked, or
    // signals that the loaders read would become reasons to load once more.
    effect(() => {
      if (this.auth.currentOrgId() && !this.auth.lacksSecondFactor()) {
        untracked(() => this.initData());
      }
    });
    const document = inject(DOCUMENT);
    const location = inject(LocationConfigService);
    // Styles are rewritten whenever the map changes. The map puts former names first and current
    // ones last, and the last entry wins: if one emoji was renamed from "cat" to "lion" and
    // another is now called "cat", "cat" means the second.
    effect(() => writeCustomEmojiStyles(document, [...this.customEmojiMap().values()], location.baseApiUrl));
  }

  override initData(): void {
    void this.loadCustomEmojis();
    void this.loadPackDefinitions();
  }

  loadCustomEmojis(): Promise<void> {
    // reload() calls refresh() instead, because a read begun before a change may still bring the
    // list from before it.
    return this.emojis.refreshOrJoin();
  }

  loadPackDefinitions(): Promise<void> {
    return this.definitions.refreshOrJoin();
  }

  loadEmojiPacksCatalog(): Promise<void> {
    return this.packs.loadCatalog();
  }

  loadOrgEmojiPacks(): Promise<void> {
    return this.packs.loadEnabled();
  }

  loadPackEmojiImages(packId: string): Promise<void> {
    return this.packs.loadImages(packId);
  }

  enablePack(packId: string): Promise<boolean> {
    return this.packs.enable(packId);
  }

  disablePack(packId: string): Promise<boolean> {
    return this.packs.disable(packId);
  }

  /** Uploads an emoji. The socket then tells of it, and it is loaded. */
  uploadEmoji(emoji: NewCustomEmoji): Promise<boolean> {
    return this.commands.works({
      send: () => this.api.createCustomEmoji(emoji),
      success: 'Emoji uploaded successfully.',
      failure: 'Failed to upload emoji',
    });
  }

  async renameEmoji(id: string, changes: Partial<NewCustomEmoji>): Promise<boolean> {
    const isRenamed = await this.commands.works({
      send: () => this.api.updateCustomEmoji(id, changes),
      failure: 'Failed to rename emoji',
    });
    // The emoji is renamed even if it can't be read again now.
    if (isRenamed) {
      await this.single.refresh(id);
    }
    return isRenamed;
  }

  deleteEmoji(id: string): Promise<boolean> {
    return this.commands.works({
      send: () => this.api.deleteCustomEmoji(id),
      // Takes the emoji away without waiting for the socket, whose event then runs remove() for
      // the same id again.
      done: () => this.remove(id),
      failure: 'Failed to delete emoji',
    });
  }

  private async readEmojis(): Promise<readonly CustomEmojiRecord[]> {
    // Taken before the first await, so that it stands for the org in which the read began.
    const belongs = this.generation.ofRead();
    const emojis: CustomEmojiRecord[] = [];
    try {
      // total starts at 1 just to let the first page through; then the server's count decides.
      // With 65 emoji, skip is 0, 30 and 60, and 90 ends the loop. With none, one request is made.
      // Leaving the org stops the paging and returns what has been gathered.
      for (let skip = 0, total = 1; skip < total && belongs(); skip += PAGE_SIZE) {
        const page = ResponseHeaderUtils.getListWithTotalCountFromHeader(
          await this.api.getOrgEmojiImages(PAGE_SIZE, skip),
        );
        emojis.push(...(page.list ?? []).map(withImage));
        total = page.totalCount;
      }
      return emojis;
    } finally {
      // Also runs when a page failed, so loaded means that a read has ended, not that it
      // succeeded. A read for a former org must not set it for the present one.
      if (belongs()) {
        patchState(this.state, { loaded: true });
      }
    }
  }

  /** Reads an emoji. Its image never changes, so a known one isn't loaded again. */
  private async readEmoji(emojiId: string): Promise<CustomEmojiRecord> {
    // Both parts are asked for at once, and a known image URL goes through Promise.all as a plain
    // value. If either request fails, the whole read fails and no half-filled record is written.
    const [emoji, imageUrl] = await Promise.all([
      this.api.getCustomEmoji(emojiId),
      this.find(emojiId)?.imageUrl ?? this.api.getCustomEmojiImage(emojiId),
    ]);
    return { ...emoji, imageUrl };
  }

  private find(emojiId: string): CustomEmojiRecord | undefined {
    return this.customEmojis().find(({ id }) => id === emojiId);
  }

  private async reload(): Promise<void> {
    // Definitions are read along with the emoji because emojiPackEmojisMap combines the two.
    await Promise.all([this.emojis.refresh(), this.definitions.refresh()]);
  }

  private remove(emojiId: string): void {
    patchState(this.state, emojiRemoved(emojiId));
    // Tells the loader of single emoji as well, since a read of this one may still be under way.
    this.single.changed(emojiId);
  }
}

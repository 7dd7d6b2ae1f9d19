/*
 * Loads the catalog of emoji packs, the packs an org has switched on and the images of single
 * packs, and switches packs on and off. Three loaders write into the state of the store that owns
 * this object. Images depend on the catalog, which names the emoji of each pack, so the catalog
 * has to be there first. Whatever changes the org's set of emoji ends with reloadEmojis().
 */
import { computed, inject, untracked } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { Command, Commands } from '@client/core/facade/commands';
import { Generation } from '@client/core/facade/generation';
import { Loader } from '@client/core/facade/loader';
import { EmojiPack, OrgEmojiPack, PackEmoji } from '@common/protocol/emoji-records';

import { CustomEmojisApi } from './custom-emojis-api';
import { CustomEmojisState, packDeleted, packDisabled, packEnabled } from './custom-emojis-state';

/** The packs of emoji that an org can switch on, for the store that holds them. */
export class EmojiPacks {
  private readonly api = inject(CustomEmojisApi);
  private readonly commands: Commands;

  private readonly catalog: Loader<string, readonly EmojiPack[]>;
  private readonly enabled: Loader<string, readonly OrgEmojiPack[]>;
  private readonly images: Loader<string, readonly PackEmoji[]>;

  constructor(
    private readonly state: SignalState<CustomEmojisState>,
    private readonly generation: Generation,
    /** Reloads the org's emoji, which include those of its packs. */
    private readonly reloadEmojis: () => Promise<unknown>,
  ) {
    this.commands = new Commands(generation);
    this.catalog = new Loader(
      {
        read: () => this.readCatalog(),
        write: (emojiPacksCatalog) => patchState(state, { emojiPacksCatalog }),
        failure: 'Failed to load emoji packs',
        held: state.emojiPacksCatalog,
        isShown: () => true,
      },
      generation,
    );
    this.enabled = new Loader(
      {
        read: () => this.api.getOrgEmojiPacks(),
        write: (orgEmojiPacks) => patchState(state, { orgEmojiPacks }),
        failure: 'Failed to load org emoji packs',
        held: state.orgEmojiPacks,
        isShown: () => true,
      },
      generation,
    );
    this.images = new Loader(
      {
        read: ([packId = '']) => this.readImages(packId),
        // Copies the map before setting the entry: signals compare by reference, so a change
        // inside the old map would go unnoticed.
        write: (emojis, [packId = '']) =>
          patchState(state, ({ packEmojiImages }) => ({
            packEmojiImages: new Map(packEmojiImages).set(packId, emojis),
          })),
        // Undefined for a pack whose images were never loaded, which differs from an empty list.
        held: (packId) => state.packEmojiImages().get(packId),
        mostKeys: 1,
      },
      generation,
    );
  }

  /**
   * Created before the constructor body assigns the loaders. That works because computed() runs
   * its function at the first read, not here.
   */
  readonly catalogStatus = computed(() => this.catalog.status());
  readonly loadingImages = computed(
    (): ReadonlyMap<string, boolean> =>
      new Map(this.state.emojiPacksCatalog().map(({ id }) => [id, this.images.status(id) === 'loading'])),
  );

  loadCatalog(): Promise<void> {
    return this.catalog.refreshOrJoin();
  }

  loadEnabled(): Promise<void> {
    return this.enabled.refresh();
  }

  /** Loads the emoji of a pack, unless they are there already. */
  async loadImages(packId: string): Promise<void> {
    // A pack that is missing from the catalog, or has no emoji, is left alone. Loading it would
    // store an empty list and make the pack look opened to onUpdated().
    if (this.emojisOf(packId).length) {
      await this.images.load(packId);
    }
  }

  enable(packId: string): Promise<boolean> {
    return this.switch({
      send: () => this.api.enableOrgEmojiPack(packId),
      // The client's clock supplies the time, as the answer to the request isn't used here.
      done: () => patchState(this.state, packEnabled(packId, new Date().toISOString())),
      success: 'Emoji pack enabled.',
      failure: 'Failed to enable emoji pack',
    });
  }

  disable(packId: string): Promise<boolean> {
    return this.switch({
      send: () => this.api.disableOrgEmojiPack(packId),
      done: () => patchState(this.state, packDisabled(packId)),
      success: 'Emoji pack disabled.',
      failure: 'Failed to disable emoji pack',
    });
  }

  /** Reads a changed pack again, but its images only if somebody has opened the pack before. */
  async onUpdated(packId: string): Promise<void> {
    // Must finish first: readImages() takes the names from the catalog in the state and would
    // otherwise fetch the images of the old list.
    await this.catalog.refresh();
    const isShown = untracked(this.state.packEmojiImages).has(packId);
    // For an unopened pack the second entry is plain false, which Promise.all accepts.
    await Promise.all([this.reloadEmojis(), isShown && this.images.refresh(packId)]);
  }

  async onDeleted(packId: string): Promise<void> {
    // Drops the pack from the state at once, so it doesn't linger while the emoji are read.
    patchState(this.state, packDeleted(packId));
    await this.reloadEmojis();
  }

  /** If the thumbnail of a pack can't be loaded, the pack is shown without. */
  private async readCatalog(): Promise<readonly EmojiPack[]> {
    const packs = await this.api.getEmojiPacksCatalog();
    return Promise.all(
      packs.map(async (pack) => ({
        ...pack,
        thumbnailUrl: await this.api.getEmojiPackThumbnail(pack.id).catch(() => undefined),
      })),
    );
  }

  private readImages(packId: string): Promise<readonly PackEmoji[]> {
    // Each failed image becomes undefined on its own; without the inner catch, one failure would
    // reject the whole pack.
    return Promise.all(
      this.emojisOf(packId).map(async (emoji) => ({
        ...emoji,
        imageUrl: await this.api.getEmojiPackEmojiImage(packId, emoji.name).catch(() => undefined),
      })),
    );
  }

  private emojisOf(packId: string): readonly PackEmoji[] {
    // Untracked, so an effect that starts a load doesn't come to depend on the catalog.
    return untracked(this.state.emojiPacksCatalog).find(({ id }) => id === packId)?.emojis ?? [];
  }

  private async switch(command: Command): Promise<boolean> {
    // Taken before sending. If the person has changed org by the time the answer comes, the result
    // is still returned, but the new org's emoji aren't reloaded for it.
    const belongs = this.generation.ofCommand();
    const isDone = await this.commands.works(command);
    if (isDone && belongs()) {
      await this.reloadEmojis();
    }
    return isDone;
  }
}

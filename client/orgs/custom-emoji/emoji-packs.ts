import { inject, untracked } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { Generation } from '@client/core/facade/generation';

import { CustomEmojisApi } from './custom-emojis-api';
import {
  CustomEmojisState,
  EmojisChange,
  packDeleted,
  packDisabled,
  packEnabled,
  packImagesDropped,
} from './custom-emojis-state';
import { EmojiRequestsReport } from './emoji-requests-report';

/** The packs of emoji that an org can switch on, for the store that holds them. */
export class EmojiPacks {
  private readonly api = inject(CustomEmojisApi);
  private readonly report = new EmojiRequestsReport();

  constructor(
    private readonly state: SignalState<CustomEmojisState>,
    private readonly generation: Generation,
    /** Brings the org's emoji up to date: those of its packs are among them. */
    private readonly reloadEmojis: () => Promise<unknown>,
  ) {}

  async loadCatalog(): Promise<void> {
    const belongs = this.generation.ofRead();
    const texts = { failure: 'Failed to load emoji packs', log: 'Failed to load emoji packs catalog' };
    patchState(this.state, { loadingPacksCatalog: true });
    await this.report.run(texts, belongs, async () => {
      const packs = await this.api.getEmojiPacksCatalog();
      const emojiPacksCatalog = await Promise.all(
        packs.map(async (pack) => ({
          ...pack,
          thumbnailUrl: await this.api.getEmojiPackThumbnail(pack.id).catch(() => undefined),
        })),
      );
      if (belongs()) {
        patchState(this.state, { emojiPacksCatalog });
      }
    });
    patchState(this.state, { loadingPacksCatalog: false });
  }

  async loadEnabled(): Promise<void> {
    const belongs = this.generation.ofRead();
    const texts = { failure: 'Failed to load org emoji packs', log: 'Failed to load org emoji packs' };
    await this.report.run(texts, belongs, async () => {
      const orgEmojiPacks = await this.api.getOrgEmojiPacks();
      if (belongs()) {
        patchState(this.state, { orgEmojiPacks });
      }
    });
  }

  /** Once for each pack. */
  async loadImages(packId: string): Promise<void> {
    const { packEmojiImages, loadingPackEmojiImages, emojiPacksCatalog } = untracked(this.state);
    const emojis = emojiPacksCatalog.find(({ id }) => id === packId)?.emojis ?? [];
    if (packEmojiImages.has(packId) || loadingPackEmojiImages.get(packId) || !emojis.length) {
      return;
    }
    const belongs = this.generation.ofRead();
    this.markLoading(packId, true);
    await this.report.run({ log: 'Failed to load pack emoji images' }, belongs, async () => {
      const drawn = await Promise.all(
        emojis.map(async (emoji) => ({
          ...emoji,
          imageUrl: await this.api.getEmojiPackEmojiImage(packId, emoji.name).catch(() => undefined),
        })),
      );
      if (belongs()) {
        patchState(this.state, (state) => ({
          packEmojiImages: new Map(state.packEmojiImages).set(packId, drawn),
        }));
      }
    });
    this.markLoading(packId, false);
  }

  enable(packId: string): Promise<boolean> {
    return this.switch('enable', this.api.enableOrgEmojiPack(packId), () =>
      packEnabled(packId, new Date().toISOString()),
    );
  }

  disable(packId: string): Promise<boolean> {
    return this.switch('disable', this.api.disableOrgEmojiPack(packId), () => packDisabled(packId));
  }

  /** Its images are looked at again only where somebody has done so before. */
  async onUpdated(packId: string): Promise<void> {
    await this.loadCatalog();
    const isShown = untracked(this.state.packEmojiImages).has(packId);
    patchState(this.state, packImagesDropped(packId));
    await Promise.all([this.reloadEmojis(), isShown && this.loadImages(packId)]);
  }

  async onDeleted(packId: string): Promise<void> {
    patchState(this.state, packDeleted(packId));
    await this.reloadEmojis();
  }

  /** After an outage: whatever was loaded before may have changed. */
  refresh(): void {
    const { emojiPacksCatalog, orgEmojiPacks } = untracked(this.state);
    patchState(this.state, { packEmojiImages: new Map() });
    if (emojiPacksCatalog.length) {
      void this.loadCatalog();
    }
    if (orgEmojiPacks.length) {
      void this.loadEnabled();
    }
  }

  private switch(
    verb: 'enable' | 'disable',
    request: Promise<unknown>,
    change: () => EmojisChange,
  ): Promise<boolean> {
    const belongs = this.generation.ofCommand();
    const failure = `Failed to ${verb} emoji pack`;
    return this.report.run({ success: `Emoji pack ${verb}d.`, failure, log: failure }, belongs, async () => {
      await request;
      if (belongs()) {
        patchState(this.state, change());
        await this.reloadEmojis();
      }
    });
  }

  private markLoading(packId: string, isLoading: boolean): void {
    patchState(this.state, ({ loadingPackEmojiImages }) => ({
      loadingPackEmojiImages: new Map(loadingPackEmojiImages).set(packId, isLoading),
    }));
  }
}

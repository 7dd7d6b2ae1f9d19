import { Component, computed, inject, input, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { withoutKey } from '@client/core/utils/without-key';
import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { DropdownArrow, Emoji_Fill, IconComponent } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { EmojiPack } from '@common/protocol/emoji-records';

/** The packs of emoji that the org can switch on. */
@Component({
  selector: 'halvio-emoji-packs-tab',
  imports: [IconComponent, LoadStateComponent, LoaderComponent, MatTooltip],
  templateUrl: './emoji-packs-tab.component.html',
  styleUrl: './emoji-packs-tab.component.scss',
})
export class EmojiPacksTabComponent {
  readonly canEdit = input(false);

  protected readonly emojis = inject(CustomEmojisFacade);
  protected readonly icons = { DropdownArrow, Emoji_Fill };

  private readonly openIds = signal<ReadonlySet<string>>(new Set());
  /** The packs that are being switched, with their next state. */
  private readonly switching = signal<ReadonlyMap<string, boolean>>(new Map());

  protected readonly packs = computed(() => {
    const [enabled, emojis, loading, switching] = [
      this.emojis.enabledPackIds(),
      this.emojis.emojiPackEmojisMap(),
      this.emojis.loadingPackEmojiImages(),
      this.switching(),
    ];
    return this.emojis.emojiPacksCatalog().map((pack) => ({
      ...pack,
      isOpen: this.openIds().has(pack.id),
      isOn: switching.get(pack.id) ?? enabled.has(pack.id),
      isSwitching: switching.has(pack.id),
      isLoading: loading.get(pack.id) ?? false,
      shown: emojis.get(pack.id) ?? [],
    }));
  });

  constructor() {
    this.load();
  }

  protected load(): void {
    void this.emojis.loadEmojiPacksCatalog();
    void this.emojis.loadOrgEmojiPacks();
  }

  protected toggle({ id }: EmojiPack): void {
    const open = new Set(this.openIds());
    if (!open.delete(id)) {
      open.add(id);
      void this.emojis.loadPackEmojiImages(id);
    }
    this.openIds.set(open);
  }

  /** After a failure, which a toast reports, the switch shows again what holds. */
  protected async switch({ id }: EmojiPack, isOn: boolean): Promise<void> {
    this.switching.update((all) => new Map(all).set(id, isOn));
    await (isOn ? this.emojis.enablePack(id) : this.emojis.disablePack(id));
    this.switching.update((all) => withoutKey(all, id));
  }
}

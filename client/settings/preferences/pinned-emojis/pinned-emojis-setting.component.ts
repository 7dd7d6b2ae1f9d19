import { Component, DestroyRef, computed, inject } from '@angular/core';

import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { PersonSettingsFacade } from '@client/orgs/person-settings/person-settings.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ChipComponent } from '@client/ui-kit/chip/chip.component';
import { resolveEmojiForDisplay } from '@client/ui-kit/emoji/emoji-lookup';
import { EmojiSearchService } from '@client/ui-kit/emoji/emoji-search.service';
import { EmojiComponent } from '@client/ui-kit/emoji/emoji.component';
import { VynEmojiService } from '@client/ui-kit/emoji/panel/vyn-emoji.service';
import { Emoji_Outline, IconComponent, QuestionCircleDash, Warning_Fill } from '@client/ui-kit/icons';

import {
  MAX_PINNED_EMOJIS,
  PinnedEmojiSlot,
  pinnedEmojiSlots,
  unresolvedText,
  withPinned,
} from './pinned-emoji-slots';

/** The emoji that stand ready on every message. */
@Component({
  selector: 'halvio-pinned-emojis-setting',
  imports: [ButtonComponent, ChipComponent, EmojiComponent, IconComponent],
  template: `
    <h3>Pinned Emojis</h3>
    <p class="input-description">Pin up to 3 emojis for one-click reactions on messages.</p>
    <div class="slots">
      @for (slot of slots(); track slot.colons) {
        <vyn-chip [dismissLabel]="'Remove ' + (slot.shown?.name ?? slot.label)" (dismiss)="unpin(slot)">
          @if (slot.unresolved) {
            <vyn-icon [icon]="icons.QuestionCircleDash" />
          } @else {
            <vyn-emoji
              [emojiName]="slot.shown?.colons ?? slot.colons"
              [customEmojiData]="slot.shown?.custom"
              [size]="20"
            />
          }
          {{ slot.label }}
        </vyn-chip>
      }
      @if (slots().length < most) {
        <button
          class="vyn-button vyn-secondary emoji-trigger"
          [icon]="icons.Emoji_Outline"
          [disabled]="status() !== 'there'"
          (click)="pick($event)"
        >
          Add emoji
        </button>
      }
    </div>
    @if (hasMultipleOrgs() && hasCustomEmoji()) {
      <p class="warning">
        <vyn-icon [icon]="icons.Warning_Fill" />
        Custom emojis might not appear in your other organizations.
      </p>
    }
    @if (unresolved(); as text) {
      <p class="warning"><vyn-icon [icon]="icons.Warning_Fill" />{{ text }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
    }

    .slots {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
      align-items: center;
      min-height: 32px;
      margin-top: 8px;
    }

    .warning {
      display: flex;
      gap: 6px;
      align-items: center;
      margin-top: 12px;
      color: var(--color-text-secondary);
      font: var(--type-second-line);

      vyn-icon {
        --vyn-icon-size: 16px;

        flex: none;
        color: var(--color-icon-accent-warning);
      }
    }
  `,
})
export class PinnedEmojisSettingComponent {
  private readonly person = inject(PersonSettingsFacade);
  private readonly customEmojis = inject(CustomEmojisFacade);
  private readonly search = inject(EmojiSearchService);
  private readonly panel = inject(VynEmojiService);
  private readonly orgs = inject(OrgsFacade).orgs;

  protected readonly icons = { Emoji_Outline, QuestionCircleDash, Warning_Fill };
  protected readonly most = MAX_PINNED_EMOJIS;
  protected readonly status = this.person.status;
  private readonly pinned = computed(() => this.person.pinnedEmojis() ?? []);

  protected readonly slots = computed(() =>
    pinnedEmojiSlots(
      this.pinned(),
      (colons) => resolveEmojiForDisplay(colons, this.customEmojis.customEmojiMap(), this.search),
      this.customEmojis.loaded() && this.customEmojis.emojisStatus() !== 'failed',
    ),
  );
  protected readonly hasMultipleOrgs = computed(() => this.orgs().length > 1);
  protected readonly hasCustomEmoji = computed(() => this.slots().some(({ shown }) => shown?.custom));
  protected readonly unresolved = computed(() => unresolvedText(this.slots(), this.hasMultipleOrgs()));

  constructor() {
    inject(DestroyRef).onDestroy(() => this.panel.hideEmojiPanel());
  }

  protected pick(event: MouseEvent): void {
    this.panel.showPanel(
      undefined,
      event,
      ({ colons }) => {
        this.panel.hideEmojiPanel();
        const isShown = this.slots().some(({ label }) => label === colons);
        if (!isShown && withPinned(this.pinned(), colons) !== this.pinned()) {
          this.store((pinned) => withPinned(pinned, colons));
        }
      },
      true,
    );
  }

  protected unpin({ colons }: PinnedEmojiSlot): void {
    this.store((pinned) => pinned.filter((other) => other !== colons));
  }

  private store(change: (pinned: readonly string[]) => readonly string[]): void {
    this.person
      .updatePersonSettings(
        ({ pinnedEmojis }) => ({ pinnedEmojis: change(pinnedEmojis ?? []) }),
        'Pinned emojis updated',
      )
      // A toast tells of a failure, and the emoji come back.
      .catch(() => undefined);
  }
}

import { Component, computed, effect, inject, untracked } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { KeepFocusDirective } from '@client/ui-kit/field/keep-focus.directive';
import { Delete_Outline, Emoji_Fill } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { CustomEmojiRecord } from '@common/protocol/emoji-records';

import { UploadEmojiDialogComponent } from './upload-emoji-dialog.component';

/** The emoji that people have given to the org. */
@Component({
  selector: 'halvio-emoji-custom-tab',
  imports: [ButtonComponent, ButtonNameDirective, LoadStateComponent, MatTooltip, TooltipIfClippedDirective],
  templateUrl: './emoji-custom-tab.component.html',
  styleUrl: './emoji-custom-tab.component.scss',
  hostDirectives: [KeepFocusDirective],
})
export class EmojiCustomTabComponent {
  protected readonly emojis = inject(CustomEmojisFacade);
  private readonly users = inject(UsersFacade);
  private readonly dialogs = inject(DialogService);
  protected readonly icons = { Delete_Outline, Emoji_Fill };

  /** The emoji that can be changed. Those of packs have no id, and can't be changed one by one. */
  private readonly own = computed(() => this.emojis.customEmojis().filter(({ id }) => id));
  protected readonly rows = computed(() =>
    this.own()
      .toSorted((a, b) => a.name.localeCompare(b.name))
      .map((emoji) => ({
        emoji,
        creator: this.users.usersMap().get(emoji.createdByUserId ?? '')?.displayName ?? 'Unknown',
      })),
  );

  constructor() {
    effect(() => {
      const creators = this.own().flatMap(({ createdByUserId }) => createdByUserId ?? []);
      untracked(() => this.users.loadUsersByIds([...new Set(creators)]));
    });
  }

  protected edit(emoji: CustomEmojiRecord): void {
    void this.dialogs.open(UploadEmojiDialogComponent, { data: { emoji } });
  }

  protected delete({ id = '', name }: CustomEmojiRecord): void {
    void this.dialogs.confirm(
      {
        title: 'Delete Custom Emoji',
        message: `Are you sure you want to delete :${name}:? This cannot be undone.`,
        dangerButton: 'Delete',
      },
      () => void this.emojis.deleteEmoji(id),
    );
  }
}

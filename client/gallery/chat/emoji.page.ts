/*
 * Shows emoji in several notations beside made-up custom ones, and opens the shared emoji panel on
 * a click. The panel gets a callback, through which the choice comes back to be stored in a signal
 * before the panel is closed. The dialog opens the panel by itself and keeps its own choice, so
 * nothing chosen there reaches this page's signal.
 */
import { Component, inject, signal } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { emojiDisplaySize, useNativeEmoji } from '@client/ui-kit/emoji/emoji-index';
import { CustomEmoji, EmojiRecord } from '@client/ui-kit/emoji/emoji-record';
import { EmojiComponent } from '@client/ui-kit/emoji/emoji.component';
import { EmojiPanelHostComponent } from '@client/ui-kit/emoji/panel/emoji-panel-host.component';
import { VynEmojiService } from '@client/ui-kit/emoji/panel/vyn-emoji.service';
import { Emoji_Outline } from '@client/ui-kit/icons';

import { EmojiSampleDialog } from './emoji-sample-dialog';
import { LookDirective } from '../look.directive';

/**
 * The drawing must be encoded because its colours start with "#", which would otherwise begin the
 * fragment of the address and cut the picture off: "#3aaa23" goes in as "%233aaa23".
 */
const drawing = (color: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><circle cx="32" cy="32" r="30" fill="${color}"/><path d="M18 36q14 16 28 0" fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round"/></svg>`,
  )}`;

/** Emoji in every form, and the floating panel at the corners of the window. */
@Component({
  selector: 'gallery-emoji',
  imports: [ButtonComponent, EmojiComponent, EmojiPanelHostComponent, LookDirective],
  templateUrl: './emoji.page.html',
  styleUrls: ['../gallery-page.scss', './emoji.page.scss'],
})
export class EmojiPage {
  private readonly emojiPanel = inject(VynEmojiService);
  private readonly dialogs = inject(DialogService);

  protected readonly Emoji_Outline = Emoji_Outline;
  protected readonly platform = useNativeEmoji ? 'text' : 'sprites';
  protected readonly displaySize = emojiDisplaySize;
  /**
   * The names come with and without colons, and a skin tone can follow either form.
   */
  protected readonly names = [
    '+1',
    ':thumbsup::skin-tone-3:',
    ':heart::skin-tone-4:',
    'people_holding_hands::skin-tone-5',
    'flag-de',
    'man-woman-girl-boy',
    'no_such_emoji',
  ];
  protected readonly corners = ['top-left', 'top-right', 'bottom-left', 'bottom-right', 'middle'];
  protected readonly customEmojis = signal<readonly CustomEmoji[]>([
    { name: 'green-grin', imageUrl: drawing('#3aaa23'), keywords: ['happy'] },
    { name: 'blue-grin', imageUrl: drawing('#006db6'), keywords: ['happy', 'friday'] },
  ]);
  /**
   * Stays undefined until the first choice from the panel.
   */
  protected readonly picked = signal<EmojiRecord | undefined>(undefined);

  protected open(event: MouseEvent, alignToTrigger = true): void {
    this.emojiPanel.showPanel(undefined, event, (emoji) => this.pick(emoji), alignToTrigger);
  }

  protected openDialog(): void {
    void this.dialogs.open(EmojiSampleDialog, {
      data: { title: 'Set a status', allowDismiss: true },
    });
  }

  /**
   * Drops the first custom emoji by building a new array, which is what makes the signal notify
   * its readers. From green-grin and blue-grin only blue-grin remains; an empty list stays empty.
   */
  protected deleteCustomEmoji(): void {
    this.customEmojis.update(([, ...others]) => others);
  }

  private pick(emoji: EmojiRecord): void {
    this.picked.set(emoji);
    this.emojiPanel.hideEmojiPanel();
  }
}

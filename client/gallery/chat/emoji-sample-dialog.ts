/*
 * A click on the button opens the shared emoji panel, and the callback handed to that panel writes
 * the choice into the signal that the button's picture reads.
 */
import { Component, inject, signal } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { EmojiComponent } from '@client/ui-kit/emoji/emoji.component';
import { VynEmojiService } from '@client/ui-kit/emoji/panel/vyn-emoji.service';

/** A dialog that asks for an emoji, as the one for the status does. */
@Component({
  selector: 'gallery-emoji-sample-dialog',
  imports: [ButtonComponent, DialogComponent, EmojiComponent],
  template: `
    <vyn-dialog primaryButtonName="Save">
      <button class="vyn-button vyn-secondary emoji-trigger" (click)="choose($event)">
        <vyn-emoji [emojiName]="emoji()" [size]="20" /> Choose emoji
      </button>
    </vyn-dialog>
  `,
})
export class EmojiSampleDialog {
  private readonly emojiPanel = inject(VynEmojiService);
  protected readonly emoji = signal(':palm_tree:');

  protected choose(event: MouseEvent): void {
    this.emojiPanel.showPanel(
      undefined,
      event,
      ({ colons }) => {
        // The choice is kept with its colons, the same form as the starting value, so the button
        // redraws with it before the panel goes away.
        this.emoji.set(colons);
        this.emojiPanel.hideEmojiPanel();
      },
      true,
    );
  }
}

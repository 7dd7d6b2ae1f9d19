/*
 * Draws each custom emoji of the org twice in a row, once from its data through the emoji
 * component and once as a span styled by a class alone, so the two can be compared. The list is
 * read straight from the facade's signal, with no copy kept here. Only emoji that have an id get a
 * button to delete them.
 */
import { Component, inject } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { CUSTOM_EMOJI_CLASS_PREFIX } from '@client/ui-kit/emoji/custom-emoji-class';
import { EmojiComponent } from '@client/ui-kit/emoji/emoji.component';

/** The emoji of the signed-in org, as buttons show them and as messages draw them by class. */
@Component({
  selector: 'gallery-org-emoji',
  imports: [ButtonComponent, EmojiComponent],
  template: `
    <main>
      <h1>Emoji of the org</h1>
      <ul aria-label="Emoji">
        @for (emoji of emojis.customEmojis(); track emoji.name) {
          <li class="row">
            <vyn-emoji [customEmojiData]="emoji" />
            <span role="img" class="{{ prefix }}{{ emoji.name }}" [attr.aria-label]="emoji.name"></span>
            :{{ emoji.name }}:
            @if (emoji.id; as id) {
              <button class="vyn-button vyn-secondary" (click)="emojis.deleteEmoji(id)">Delete</button>
            }
          </li>
        }
      </ul>
    </main>
  `,
  styleUrl: '../gallery-page.scss',
})
export class OrgEmojiPage {
  protected readonly emojis = inject(CustomEmojisFacade);
  /**
   * Templates see members of the class but not imports, hence this field. The class is the prefix
   * with the name right behind it, with nothing between.
   */
  protected readonly prefix = CUSTOM_EMOJI_CLASS_PREFIX;
}

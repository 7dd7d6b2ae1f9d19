import { CdkTrapFocus } from '@angular/cdk/a11y';
import { Component, effect, inject, input, untracked, viewChild } from '@angular/core';

import { polyfillCountryFlagEmojis } from 'country-flag-emoji-polyfill';

import { FirstScreen } from '@client/core/first-screen/first-screen';

import { LoaderComponent } from '../../loader/loader.component';
import { CustomEmoji } from '../emoji-record';
import { EmojiPanelComponent } from './emoji-panel.component';
import { EmojiPortalHostDirective } from './emoji-portal-host.directive';
import { PANEL_ID, VynEmojiService } from './vyn-emoji.service';

/** Holds the floating emoji panel of a window: one in the shell, one in each call window. */
@Component({
  selector: 'vyn-emoji-panel-host',
  imports: [CdkTrapFocus, EmojiPanelComponent, EmojiPortalHostDirective, LoaderComponent],
  template: `
    @if (emojiPanel.panelIsInitialized()) {
      <div
        *vynEmojiPortalHost
        class="floating no-padding emoji-container {{ emojiPanel.panelClass() }}"
        role="dialog"
        aria-label="Emoji"
        [id]="id"
        [cdkTrapFocus]="emojiPanel.panelIsShown()"
        [class.show]="emojiPanel.panelIsShown()"
        [style.top.px]="emojiPanel.panelPosition().top"
        [style.right.px]="emojiPanel.panelPosition().right"
      >
        @defer (on immediate) {
          <vyn-emoji-panel
            #panel
            [customEmojis]="customEmojis()"
            (emojiSelect)="emojiPanel.handleSelectEmoji($event)"
          />
        } @placeholder {
          <vyn-loader />
        }
      </div>
    }
  `,
  styleUrl: './emoji-panel-host.component.scss',
})
export class EmojiPanelHostComponent {
  protected readonly emojiPanel = inject(VynEmojiService);
  protected readonly id = PANEL_ID;

  readonly customEmojis = input<readonly CustomEmoji[]>([]);

  /** Found by name, because a query by class would load the panel's code with the page. */
  private readonly panel = viewChild<EmojiPanelComponent>('panel');

  constructor() {
    // Windows has no flags of countries in its fonts, so this one is loaded for them. The page's text font
    // lists it. Finding out whether it is needed takes a drawing, which can wait.
    void inject(FirstScreen)
      .idle()
      .then(() =>
        polyfillCountryFlagEmojis('Twemoji Country Flags', 'assets/fonts/TwemojiCountryFlags.woff2'),
      );
    let known: EmojiPanelComponent | undefined;
    effect(() => {
      const panel = this.panel();
      // After another sign-in this host is new. Then the panel isn't open, although it was opened before.
      if (this.emojiPanel.openings() && untracked(this.emojiPanel.panelIsShown)) {
        // A new panel is empty already, and somebody may have begun to type.
        untracked(() => (panel === known ? panel?.open() : panel?.setFocus()));
      }
      known = panel;
    });
  }
}

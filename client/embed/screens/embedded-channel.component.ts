import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterLink, RouterOutlet } from '@angular/router';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { ChatAddresses } from '@client/chat/screen-state/navigation/chat-addresses';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { EmojiPanelHostComponent } from '@client/ui-kit/emoji/panel/emoji-panel-host.component';
import { Chevron_Left } from '@client/ui-kit/icons';

import { EmbedBroadcastChannel } from '../embed-broadcast-channel';
import { channelReporter } from './host-reports';

/** A single conversation in a frame. Whoever follows a link to another one finds the way back. */
@Component({
  selector: 'halvio-embedded-channel',
  imports: [ButtonComponent, EmojiPanelHostComponent, RouterLink, RouterOutlet],
  template: `
    @if (wayBack(); as channel) {
      <nav aria-label="Way back">
        <a
          class="vyn-button vyn-tertiary small-button"
          [icon]="icons.Chevron_Left"
          [routerLink]="addresses.route(channel.id)"
          >{{ channel.name }}</a
        >
      </nav>
    }
    <main>
      @if (!data.currentChannelId()) {
        <p role="status">This channel isn't available.</p>
      }
      <router-outlet />
    </main>
    <vyn-emoji-panel-host [customEmojis]="customEmojis()" />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
      background: var(--color-surface-flat);
    }

    nav {
      display: flex;
      flex: none;
      padding: 8px 12px;
      border-bottom: 1px solid var(--color-border-primary);
      background: var(--color-surface-background);
    }

    main {
      flex: 1;
      min-height: 0;
      // Keeps floating panels below the way back.
      contain: layout;
    }

    p {
      padding: 40% 24px;
      color: var(--color-text-secondary);
      text-align: center;
    }
  `,
})
export class EmbeddedChannelComponent extends BasePageComponent {
  protected readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly orgs = inject(OrgsFacade);
  protected readonly addresses = inject(ChatAddresses);
  protected readonly customEmojis = inject(CustomEmojisFacade).emojiMartCustom;
  protected readonly icons = { Chevron_Left };

  /** The channel that the site has chosen. */
  private readonly chosenId = signal<string | undefined>(
    inject(ActivatedRoute).snapshot.firstChild?.params['channelId'],
  );
  protected readonly wayBack = computed(() =>
    this.chosenId() === this.data.currentChannelId()
      ? undefined
      : this.data.channelMap().get(this.chosenId() ?? ''),
  );

  constructor() {
    super();
    const report = channelReporter();
    inject(EmbedBroadcastChannel)
      .navigateToChannel$.pipe(takeUntilDestroyed())
      .subscribe(({ channelId }) => {
        // The site hears of the channel that it leads away from.
        const shown = this.data.currentChannel();
        if (shown) {
          report(shown.id);
        }
        this.chosenId.set(channelId);
      });
  }

  /** Messages mention other channels, and people write their names. Elsewhere the list of channels loads them. */
  protected override initializePageData(): void {
    void this.store.initializeLeftNavData();
    void this.orgs.initializeRightNavData();
  }
}

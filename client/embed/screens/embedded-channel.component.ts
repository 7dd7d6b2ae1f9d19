import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { RouterOutlet } from '@angular/router';

import { HalvioDataState } from '@client/chat/state/halvio-data-state';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { EmojiPanelHostComponent } from '@client/ui-kit/emoji/panel/emoji-panel-host.component';

import { EmbedBroadcastChannel } from '../embed-broadcast-channel';
import { channelReporter } from './host-reports';

/** A single conversation in a frame. */
@Component({
  selector: 'halvio-embedded-channel',
  imports: [EmojiPanelHostComponent, RouterOutlet],
  template: `
    <router-outlet />
    <vyn-emoji-panel-host [customEmojis]="customEmojis()" />
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
      background: var(--color-surface-flat);
    }
  `,
})
export class EmbeddedChannelComponent extends BasePageComponent {
  private readonly store = inject(HalvioFacade);
  private readonly orgs = inject(OrgsFacade);
  protected readonly customEmojis = inject(CustomEmojisFacade).emojiMartCustom;

  constructor() {
    super();
    const shownId = inject(HalvioDataState).currentChannel;
    const report = channelReporter();
    // The site hears of the channel that it leads away from.
    inject(EmbedBroadcastChannel)
      .navigateToChannel$.pipe(takeUntilDestroyed())
      .subscribe(() => {
        const channel = shownId();
        if (channel) {
          report(channel.id);
        }
      });
  }

  /** Messages mention other channels, and people write their names. Elsewhere the list of channels loads them. */
  protected override initializePageData(): void {
    void this.store.initializeLeftNavData();
    void this.orgs.initializeRightNavData();
  }
}

import { Component, effect, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';

import { HalvioDataState } from '@client/chat/state/halvio-data-state';
import { LeftBarComponent } from '@client/shell/left-bar/left-bar.component';
import { EmbedMessageType } from '@common/embed/embed-messages';

import { EmbedBroadcastChannel } from './embed-broadcast-channel';

/** The whole client in a frame: the list of channels, and the chosen conversation. */
@Component({
  selector: 'halvio-embedded-shell',
  imports: [LeftBarComponent, RouterOutlet],
  template: `
    <halvio-left-bar />
    <main><router-outlet /></main>
  `,
  styles: `
    :host {
      display: flex;
      height: 100%;
    }

    halvio-left-bar {
      width: 280px;
    }

    main {
      display: flex;
      flex: 1;
      min-width: 0;
    }
  `,
})
export class EmbeddedShellComponent {
  constructor() {
    const data = inject(HalvioDataState);
    const channel = inject(EmbedBroadcastChannel);
    effect(() =>
      channel.postToHost({
        type: EmbedMessageType.UnreadCountsChanged,
        total: data.unreadMessagesCount(),
        mentions: data.unreadMentionsCount(),
      }),
    );
  }
}

import { Component, effect, inject, untracked } from '@angular/core';
import { Title } from '@angular/platform-browser';

import { provideChannelContext } from '../state/conversation/provide-channel-context';
import { ViewState } from '../state/conversation/view-state';
import { HalvioDataState } from '../state/halvio-data-state';
import { ChannelIconComponent } from '../icons/channel-icon.component';

/** The conversation of one chat. */
@Component({
  selector: 'halvio-channel',
  imports: [ChannelIconComponent],
  providers: [provideChannelContext()],
  template: `
    @if (channel(); as chat) {
      <header>
        <halvio-channel-icon avatarSize="large" [channel]="chat" />
        <h1>{{ chat.name }}</h1>
      </header>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    header {
      display: flex;
      align-items: center;
      gap: 12px;
      height: 64px;
      padding: 0 20px;
      border-bottom: 1px solid var(--color-border-primary);
    }
    h1 {
      overflow: hidden;
      font: var(--type-title);
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
})
export class ChannelComponent {
  private readonly data = inject(HalvioDataState);
  private readonly title = inject(Title);
  private readonly view = inject(ViewState);

  protected readonly channel = this.view.currentChannel;

  constructor() {
    effect(() => {
      const chatId = this.view.channelId();
      if (chatId) {
        untracked(() => {
          this.data.setLastChannelId(chatId);
          void this.data.loadChannel(chatId).catch(() => undefined);
        });
      }
    });
    effect(() => {
      const chat = this.channel();
      if (chat) {
        this.title.setTitle(chat.name);
        untracked(() => this.data.setCurrentSpace(chat.spaceId));
      }
    });
  }
}

import { Component, computed, inject } from '@angular/core';

import { keepPageTitle } from '@client/core/router-state/keep-page-title';
import { PageTitleUtils } from '@client/core/router-state/page-title-utils';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Close_Large, IconComponent, Thread } from '@client/ui-kit/icons';

import { ChannelContext } from '../../state/conversation/channel-context';
import { ViewState } from '../../state/conversation/view-state';
import { HalvioDataState } from '../../state/halvio-data-state';
import { threadsByActivity } from './thread-activity';
import { ThreadSummary } from './thread-summary.component';
import { colorFamily } from './thread-welcome.component';

/** Fewer than these are drawn at once. */
const LAZY_FROM = 20;

/** The side panel with the threads of a chat. */
@Component({
  selector: 'halvio-threads',
  imports: [ButtonComponent, IconComponent, ThreadSummary],
  templateUrl: './threads.component.html',
  styleUrl: './threads.component.scss',
})
export class ThreadsComponent {
  protected readonly context = inject(ChannelContext);
  protected readonly view = inject(ViewState);
  private readonly chats = inject(HalvioDataState);
  protected readonly icons = { Close_Large, Thread };

  protected readonly threads = computed(() => threadsByActivity(this.view.currentChannelThreadSummaries()));
  protected readonly isShort = computed(() => this.view.currentChannelThreadSummaries().length < LAZY_FROM);
  protected readonly callout = computed(
    () => `icon-callout-${colorFamily(this.view.currentChannel()?.channelColor)}`,
  );

  constructor() {
    if (this.context.isPrimary) {
      keepPageTitle(() => {
        const channel = this.view.currentChannel();
        return channel && PageTitleUtils.nameThreadsPage(channel.name);
      });
    }
  }

  protected markAllAsRead(): void {
    const channel = this.view.currentChannel();
    if (channel) {
      // Toasts tell how it went.
      void this.chats.markAllThreadsAsRead(channel.id).catch(() => undefined);
    }
  }
}

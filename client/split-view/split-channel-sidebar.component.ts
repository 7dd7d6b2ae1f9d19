import { Component, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ChannelComponent } from '@client/chat/conversation/channel.component';
import { InMemoryChannelContext } from '@client/chat/screen-state/conversation/in-memory-channel-context';
import { SplitChannelFacade } from '@client/chat/screen-state/split-channel.facade';
import { HalvioFacade } from '@client/chat/store/halvio-facade';

/** The second chat, in the panel at the right. */
@Component({
  selector: 'halvio-split-channel-sidebar',
  imports: [ChannelComponent],
  template: `
    @if (split.channelId()) {
      <halvio-channel />
    }
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
    }
  `,
  providers: [InMemoryChannelContext],
})
export class SplitChannelSidebarComponent {
  protected readonly split = inject(SplitChannelFacade);
  private readonly context = inject(InMemoryChannelContext);

  constructor() {
    this.context.onClose = () => this.split.hide();
    inject(HalvioFacade)
      .events.pipe(takeUntilDestroyed())
      .subscribe(({ type, payload }) => {
        if (type === 'ChannelArchived' && payload.channelId === this.context.threadId()) {
          this.context.backFromThread();
        }
      });
    effect(() => {
      const channelId = this.split.channelId();
      untracked(() => this.context.setChannel(channelId));
    });
    effect(() => {
      const threadId = this.context.threadId();
      untracked(() => this.split.setThreadId(threadId));
    });
  }
}

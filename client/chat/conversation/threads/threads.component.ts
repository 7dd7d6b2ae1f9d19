import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';

import { keepPageTitle } from '@client/core/router-state/keep-page-title';
import { PageTitleUtils } from '@client/core/router-state/page-title-utils';
import { takesLong } from '@client/core/utils/async/takes-long';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { IconComponent, Thread } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { ChannelContext } from '../../screen-state/conversation/channel-context';
import { ViewState } from '../../screen-state/conversation/view-state';
import { HalvioDataState } from '../../screen-state/halvio-data-state';
import { HalvioFacade } from '../../store/halvio-facade';
import { PanelHeaderComponent } from '../panels/panel-header.component';
import { threadsByActivity } from './thread-activity';
import { ThreadSummary } from './thread-summary.component';

/** From this number on, threads are drawn only when they come into view. */
const LAZY_FROM = 20;

/** The side panel with the threads of a chat. */
@Component({
  selector: 'halvio-threads',
  imports: [
    ButtonComponent,
    IconComponent,
    LoadStateComponent,
    LoaderComponent,
    NgTemplateOutlet,
    PanelHeaderComponent,
    ThreadSummary,
  ],
  templateUrl: './threads.component.html',
  styleUrl: './threads.component.scss',
})
export class ThreadsComponent {
  private readonly context = inject(ChannelContext);
  protected readonly view = inject(ViewState);
  private readonly chats = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  protected readonly icons = { Thread };

  protected readonly groups = computed(() => {
    const { active, older } = threadsByActivity(this.view.currentChannelThreadSummaries());
    return [
      ...(active.length || older.length ? [{ heading: 'Active Threads', threads: active }] : []),
      ...(older.length ? [{ heading: 'Older Threads', threads: older }] : []),
    ];
  });
  protected readonly hasUnread = computed(() => {
    const unreads = this.chats.unreadsMap();
    return this.view.currentChannelThreadSummaries().some(({ id }) => {
      const { unreadMessageCount = 0, unreadMentionCount = 0 } = unreads.get(id) ?? {};
      return unreadMessageCount + unreadMentionCount > 0;
    });
  });
  private readonly isMarking = signal(false);
  protected readonly showsMarking = takesLong(this.isMarking);
  protected readonly isShort = computed(() => this.view.currentChannelThreadSummaries().length < LAZY_FROM);

  constructor() {
    if (this.context.isPrimary) {
      keepPageTitle(() => {
        const channel = this.view.currentChannel();
        return channel && PageTitleUtils.nameThreadsPage(channel.name);
      });
    }
  }

  protected async markAllAsRead(): Promise<void> {
    const channel = this.view.currentChannel();
    if (channel && this.hasUnread() && !this.isMarking()) {
      this.isMarking.set(true);
      // Toasts tell whether it worked.
      await this.store.markAllThreadsAsRead(channel.id).catch(() => undefined);
      this.isMarking.set(false);
    }
  }
}

import { NgTemplateOutlet } from '@angular/common';
import { Component, ElementRef, afterNextRender, computed, inject, viewChild } from '@angular/core';

import { keepPageTitle } from '@client/core/router-state/keep-page-title';
import { PageTitleUtils } from '@client/core/router-state/page-title-utils';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Close_Large, IconComponent, Thread } from '@client/ui-kit/icons';

import { ChannelContext } from '../../state/conversation/channel-context';
import { ViewState } from '../../state/conversation/view-state';
import { HalvioDataState } from '../../state/halvio-data-state';
import { HalvioFacade } from '../../store/halvio-facade';
import { threadsByActivity } from './thread-activity';
import { ThreadSummary } from './thread-summary.component';

/** Fewer than these are drawn at once. */
const LAZY_FROM = 20;

/** The side panel with the threads of a chat. */
@Component({
  selector: 'halvio-threads',
  imports: [ButtonComponent, ButtonNameDirective, IconComponent, NgTemplateOutlet, ThreadSummary],
  templateUrl: './threads.component.html',
  styleUrl: './threads.component.scss',
})
export class ThreadsComponent {
  protected readonly context = inject(ChannelContext);
  protected readonly view = inject(ViewState);
  private readonly chats = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  protected readonly icons = { Close_Large, Thread };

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
  protected readonly isShort = computed(() => this.view.currentChannelThreadSummaries().length < LAZY_FROM);

  private readonly title = viewChild.required<ElementRef<HTMLElement>>('title');

  constructor() {
    // What opened the panel lies far away from it for the keyboard.
    afterNextRender(() => this.title().nativeElement.focus({ preventScroll: true }));
    if (this.context.isPrimary) {
      keepPageTitle(() => {
        const channel = this.view.currentChannel();
        return channel && PageTitleUtils.nameThreadsPage(channel.name);
      });
    }
  }

  protected markAllAsRead(): void {
    const channel = this.view.currentChannel();
    if (channel && this.hasUnread()) {
      // Toasts tell how it went.
      void this.store.markAllThreadsAsRead(channel.id).catch(() => undefined);
    }
  }
}

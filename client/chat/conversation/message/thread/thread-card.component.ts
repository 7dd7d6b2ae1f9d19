import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';

import { ChatThreadSummary } from '@client/core/records/chat-records';
import { Chevron_Right, IconComponent, Thread } from '@client/ui-kit/icons';

import { ChannelContext } from '../../../state/conversation/channel-context';
import { HalvioDataState } from '../../../state/halvio-data-state';
import { SingleLineMessageComponent } from '../reply/single-line-message.component';

/** Leads from a message to its thread, and shows the latest word there. */
@Component({
  selector: 'halvio-thread-card',
  imports: [IconComponent, NgTemplateOutlet, RouterLink, SingleLineMessageComponent],
  template: `
    @if (context.isPrimary) {
      <a class="card vyn-aside-trigger" [routerLink]="['threads', thread().id]">
        <ng-container [ngTemplateOutlet]="content" />
      </a>
    } @else {
      <button type="button" class="card vyn-aside-trigger" (click)="context.openThread(thread().id)">
        <ng-container [ngTemplateOutlet]="content" />
      </button>
    }
    <ng-template #content>
      <span class="title">
        <vyn-icon class="x-small-icon icon-info" [icon]="icons.Thread" [class.has-news]="hasNews()" />
        View Messages
        <vyn-icon class="x-small-icon chevron" [icon]="icons.Chevron_Right" />
      </span>
      @if (thread().lastMessage; as lastMessage) {
        <halvio-single-line-message [message]="lastMessage" [showTimeSince]="true" />
      }
    </ng-template>
  `,
  styleUrl: './thread-card.component.scss',
})
export class ThreadCardComponent {
  readonly thread = input.required<ChatThreadSummary>();

  protected readonly context = inject(ChannelContext);
  private readonly unreads = inject(HalvioDataState).unreadsMap;
  protected readonly icons = { Chevron_Right, Thread };

  protected readonly hasNews = computed(() => {
    const { unreadMessageCount, unreadMentionCount } = this.unreads().get(this.thread().id) ?? {};
    return Boolean(unreadMessageCount || unreadMentionCount);
  });
}

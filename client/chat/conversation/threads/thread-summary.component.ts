import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';

import { ChatThreadSummary } from '@client/core/records/chat-records';

import { ChannelContext } from '../../state/conversation/channel-context';
import { HalvioDataState } from '../../state/halvio-data-state';
import { SingleLineMessageComponent } from '../message/reply/single-line-message.component';
import { ThreadParticipantsComponent } from './thread-participants.component';

/** A thread in the list of threads; it opens it. */
@Component({
  selector: 'halvio-thread-summary',
  imports: [NgTemplateOutlet, RouterLink, SingleLineMessageComponent, ThreadParticipantsComponent],
  template: `
    @if (context.isPrimary) {
      <a class="card vyn-aside-trigger" [routerLink]="[thread().id]">
        <ng-container [ngTemplateOutlet]="content" />
      </a>
    } @else {
      <button type="button" class="card vyn-aside-trigger" (click)="context.openThread(thread().id)">
        <ng-container [ngTemplateOutlet]="content" />
      </button>
    }
    <ng-template #content>
      <span class="title">
        <halvio-thread-participants [participants]="thread().participants" />
        <strong>{{ thread().name }}</strong>
        @if (mentions(); as count) {
          <span class="badge">{{ count }}</span>
        } @else if (hasUnread()) {
          <span class="dot" role="img" aria-label="Unread"></span>
        }
      </span>
      @if (thread().lastMessage; as lastMessage) {
        <halvio-single-line-message [message]="lastMessage" [showTimeSince]="true" />
      }
    </ng-template>
  `,
  styleUrl: './thread-summary.component.scss',
})
export class ThreadSummary {
  readonly thread = input.required<ChatThreadSummary>();

  protected readonly context = inject(ChannelContext);
  private readonly unreads = inject(HalvioDataState).unreadsMap;
  private readonly unread = computed(() => this.unreads().get(this.thread().id));
  protected readonly mentions = computed(() => this.unread()?.unreadMentionCount ?? 0);
  protected readonly hasUnread = computed(() => (this.unread()?.unreadMessageCount ?? 0) > 0);
}

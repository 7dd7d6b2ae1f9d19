import { Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { ChatThreadSummary } from '@common/protocol/chat-records';

import { HalvioDataState } from '../../screen-state/halvio-data-state';
import { ThreadLinkComponent } from '../message/thread/thread-link.component';
import { ThreadParticipantsComponent } from './thread-participants.component';

/** A thread in the list of threads. */
@Component({
  selector: 'halvio-thread-summary',
  imports: [MatTooltip, ThreadLinkComponent, ThreadParticipantsComponent, TooltipIfClippedDirective],
  template: `
    <halvio-thread-link [thread]="thread()" [path]="[thread().id]">
      <halvio-thread-participants [participants]="thread().participants" />
      <strong matTooltip vynTooltipIfClipped [tooltip]="thread().name">{{ thread().name }}</strong>
      @if (mentions(); as count) {
        <span class="badge">{{ count }}</span>
      } @else if (hasUnread()) {
        <span class="dot" role="img" aria-label="Unread"></span>
      }
    </halvio-thread-link>
  `,
  styles: `
    strong {
      flex: 1;
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    .badge {
      min-width: 20px;
      padding: 2px 6px;
      border-radius: 10px;
      background: var(--color-background-badge);
      color: var(--color-text-badge);
      font: var(--type-label);
      text-align: center;
    }

    .dot {
      width: 8px;
      height: 8px;
      border-radius: 50%;
      background: var(--color-icon-info);
    }
  `,
})
export class ThreadSummary {
  readonly thread = input.required<ChatThreadSummary>();

  private readonly unreads = inject(HalvioDataState).unreadsMap;
  private readonly unread = computed(() => this.unreads().get(this.thread().id));
  protected readonly mentions = computed(() => this.unread()?.unreadMentionCount ?? 0);
  protected readonly hasUnread = computed(() => (this.unread()?.unreadMessageCount ?? 0) > 0);
}
